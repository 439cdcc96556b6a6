/** The phone's network connection. It does not tell whether the cloud can be reached. */
export abstract class Network {
  /** Returns a function that removes the handler. */
  abstract onChange(handler: (connected: boolean) => void): () => void;
}
