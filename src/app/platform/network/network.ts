/** The phone's connection to any network; whether the cloud answers is another question. */
export abstract class Network {
  /** What it answers stops it. */
  abstract onChange(handler: (connected: boolean) => void): () => void;
}
