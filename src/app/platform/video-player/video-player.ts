/** The phone's own player for streams, on the whole screen. */
export abstract class VideoPlayer {
  abstract readonly isAvailable: boolean;
  /** Resolves when the stream has opened. */
  abstract play(address: string): Promise<void>;
}
