export interface FoundService {
  action: 'resolved' | 'removed';
  service: { name?: string; hostname: string; ipv4Addresses: string[] };
}

/** Finds the services that devices announce on the home network. */
export abstract class Discovery {
  abstract watch(
    type: string,
    domain: string,
    handler: (found: FoundService) => void,
  ): Promise<void>;
  /** Ends the watch. */
  abstract close(): Promise<void>;
}
