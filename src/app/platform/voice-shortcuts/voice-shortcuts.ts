/** A Siri shortcut. `userInfo` is passed to the application when the user says the phrase. */
export interface SiriShortcut {
  persistentIdentifier: string;
  title: string;
  userInfo: object;
  suggestedInvocationPhrase: string;
  isEligibleForSearch: boolean;
  isEligibleForPrediction: boolean;
}

/** The application's Siri shortcuts. */
export abstract class VoiceShortcuts {
  abstract readonly isAvailable: boolean;
  /** Reports the `userInfo` of each shortcut that opens the application. */
  abstract onSpoken(handler: (userInfo: object) => void): void;
  abstract donate(shortcut: SiriShortcut): Promise<void>;
  /** Opens the dialog in which the user chooses the phrase. */
  abstract add(shortcut: SiriShortcut): Promise<void>;
  /** Removes all donated shortcuts. */
  abstract removeAll(): Promise<void>;
}
