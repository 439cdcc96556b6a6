/** TCP connections to other hosts. */
export abstract class Tcp {
  /** Whether the port accepts a connection, which is closed again at once. */
  abstract canConnect(host: string, port: number): Promise<boolean>;
}
