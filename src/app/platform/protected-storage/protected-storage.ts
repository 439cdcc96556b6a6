/** Stores texts that only this application can read, such as passwords and device secrets. */
export abstract class ProtectedStorage {
  abstract read(key: string): Promise<string | null>;
  abstract write(key: string, text: string): Promise<void>;
  abstract remove(key: string): Promise<void>;
}
