export const SOUNDS = {
  irTrigger: 'assets/sounds/Click2.mp3',
  longbell: 'assets/sounds/longbell.mp3',
  intrusion: 'assets/sounds/intrusion.mp3',
};
export type SoundName = keyof typeof SOUNDS;

/** The application's sound effects. */
export abstract class Sound {
  /** Loads a sound in advance, so that it plays without delay. */
  abstract load(name: SoundName): void;
  /** Loads the sound if necessary. Rejects if the phone does not play it. */
  abstract play(name: SoundName): Promise<void>;
}
