/** A sentence that the user can say to an iPhone, and what the application is handed then. */
export interface SiriShortcut {
  persistentIdentifier: string;
  title: string;
  userInfo: object;
  suggestedInvocationPhrase: string;
  isEligibleForSearch: boolean;
  isEligibleForPrediction: boolean;
}

/** The sentences that an iPhone offers for this application. */
export abstract class VoiceShortcuts {
  abstract readonly isAvailable: boolean;
  /** Hands over the `userInfo` of each shortcut that opens the application. */
  abstract onSpoken(handler: (userInfo: object) => void): void;
  abstract donate(shortcut: SiriShortcut): Promise<void>;
  /** Shows the sheet on which the user words the sentence. */
  abstract add(shortcut: SiriShortcut): Promise<void>;
  /** Takes back every one that was donated. */
  abstract removeAll(): Promise<void>;
}
