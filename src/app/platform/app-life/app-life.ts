/** The application's comings and goings between foreground and background. */
export abstract class AppLife {
  abstract onResume(handler: () => void): void;
}
