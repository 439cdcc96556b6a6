/** The phone's connection to any network; whether the cloud answers is another question. */
export abstract class Network {
  abstract onChange(handler: (connected: boolean) => void): void;
}
