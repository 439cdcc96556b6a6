export const SOUNDS = {
  irTrigger: 'assets/sounds/Click2.mp3',
  longbell: 'assets/sounds/longbell.mp3',
  intrusion: 'assets/sounds/intrusion.mp3',
};
export type SoundName = keyof typeof SOUNDS;

/** The application's own short sounds. */
export abstract class Sound {
  /** Fetches the sound, again if it was there, so that it plays without delay. */
  abstract load(name: SoundName): void;
  /** Loads what was not loaded; rejects when the phone does not play it. */
  abstract play(name: SoundName): Promise<void>;
}
