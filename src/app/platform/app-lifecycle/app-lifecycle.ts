/** The application's comings and goings between foreground and background; what `on...` answers stops it. */
export abstract class AppLifecycle {
  abstract onPause(handler: () => void): () => void;
  abstract onResume(handler: () => void): () => void;
  /** Takes the splash screen away and shows the phone's status bar over the first screen. */
  abstract showApplication(): Promise<void>;
  /** Leaves the application, as the phone's Back does where nothing lies under a screen. */
  abstract exit(): Promise<void>;
}
