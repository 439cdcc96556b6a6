/** Connections to other machines. */
export abstract class Tcp {
  /** Whether a connection to this port can be opened; it is closed again at once. */
  abstract canConnect(host: string, port: number): Promise<boolean>;
}
