/** The phone's full-screen player for video streams. */
export abstract class VideoPlayer {
  abstract readonly isAvailable: boolean;
  /** Resolves when the stream has opened. */
  abstract play(address: string): Promise<void>;
}
