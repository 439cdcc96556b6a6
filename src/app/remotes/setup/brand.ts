/** Whose remotes an appliance may obey: a maker, or the television provider of a set-top box. */
export interface Brand {
  name: string;
  /** The provider's id. */
  id?: string;
}
