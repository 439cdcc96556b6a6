/** Opens a link in the phone's browser or in the application that is registered for it. */
export abstract class ExternalLinks {
  abstract open(link: string): void;
}
