/** Opens a link outside the application: in the phone's browser or the application registered for it. */
export abstract class ExternalLinks {
  abstract open(link: string): void;
}
