export interface FoundService {
  action: 'resolved' | 'removed';
  service: { name?: string; hostname: string; ipv4Addresses: string[] };
}

/** Finds services that devices announce on the LAN by mDNS. */
export abstract class Discovery {
  abstract watch(
    type: string,
    domain: string,
    handler: (found: FoundService) => void,
  ): Promise<void>;
  /** Stops watching. */
  abstract close(): Promise<void>;
}
