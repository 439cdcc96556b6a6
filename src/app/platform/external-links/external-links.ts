/** Opens a link outside the application: in the phone's browser or the application registered for it. */
export abstract class OutsideLinks {
  abstract open(link: string): void;
}
