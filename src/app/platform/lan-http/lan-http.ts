export interface LanRequest {
  method: 'GET' | 'POST';
  url: string;
  headers: Record<string, string>;
  /** Sent as it is. */
  body?: string | undefined;
  timeoutMs: number;
}

export interface LanResponse {
  status: number;
  body: string;
}

/** Plain HTTP to devices on the home network. Any answer resolves, whatever its status; silence rejects. */
export abstract class LanHttp {
  abstract request(request: LanRequest): Promise<LanResponse>;
}
