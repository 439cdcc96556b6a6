/**
 * Changes between foreground and background. The `on...` methods return a function that removes the
 * handler.
 */
export abstract class AppLifecycle {
  abstract onPause(handler: () => void): () => void;
  abstract onResume(handler: () => void): () => void;
  /** Hides the splash screen and shows the phone's status bar. */
  abstract showApplication(): Promise<void>;
  /** Closes the application, as the Back button does on a root page. */
  abstract exit(): Promise<void>;
}
