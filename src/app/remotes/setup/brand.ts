/** An appliance's brand or, for a set-top box, its TV provider. */
export interface Brand {
  name: string;
  /** Only providers have one. */
  id?: string;
}
