export interface LanRequest {
  method: 'GET' | 'POST';
  url: string;
  headers: Record<string, string>;
  /** Sent without encoding. */
  body?: string | undefined;
  timeoutMs: number;
}

export interface LanResponse {
  status: number;
  body: string;
}

/** Plain HTTP to devices on the LAN. Resolves with any response, whatever its status. */
export abstract class LanHttp {
  abstract request(request: LanRequest): Promise<LanResponse>;
}
