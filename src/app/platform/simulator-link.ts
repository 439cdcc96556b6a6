import { Service } from '@angular/core';

interface SimulatorReply {
  id: number;
  answer?: unknown;
  error?: string;
}

/**
 * Connects the application in a browser with the simulator of the phone's hardware and
 * surroundings.
 */
@Service()
export class SimulatorLink {
  private state: Record<string, unknown> = {};
  private readonly listeners = new Map<string, ((value: never) => void)[]>();
  private readonly pendingRequests = new Map<number, PromiseWithResolvers<unknown>>();
  private readonly socket = new WebSocket(
    new URL(`/sim/phone?phone=${phoneName()}`, location.href),
  );
  private lastRequestId = 0;

  /** Also resolves without a simulator; then no events are received. */
  readonly ready = new Promise<void>((resolve) => {
    this.socket.onclose = () => resolve();
    this.socket.onmessage = ({ data }: MessageEvent<string>) => {
      this.handleMessage(JSON.parse(data) as Record<string, unknown>);
      resolve();
    };
  });

  /** A value of the simulated phone, such as `network` or `position`. */
  get<Value>(key: string): Value | undefined {
    return this.state[key] as Value | undefined;
  }

  /** Returns a function that removes the handler. */
  on<Value>(event: string, handler: (value: Value) => void): () => void {
    const others = () => (this.listeners.get(event) ?? []).filter((other) => other !== handler);
    this.listeners.set(event, [...others(), handler]);
    return () => this.listeners.set(event, others());
  }

  report(event: string, details: object = {}) {
    this.send({ did: event, ...details });
  }

  request<Reply>(name: string, details: object = {}): Promise<Reply> {
    const pending = Promise.withResolvers<unknown>();
    const id = ++this.lastRequestId;
    this.pendingRequests.set(id, pending);
    this.send({ ask: name, id, ...details });
    return pending.promise as Promise<Reply>;
  }

  private send(message: object) {
    if (this.socket.readyState === WebSocket.OPEN) this.socket.send(JSON.stringify(message));
  }

  private handleMessage(message: Record<string, unknown>) {
    if (message.state) this.state = message.state as Record<string, unknown>;
    if (typeof message.happening === 'string') {
      const { happening, value } = message as { happening: string; value: never };
      this.state = { ...this.state, [happening]: value };
      for (const listener of this.listeners.get(happening) ?? []) listener(value);
    }
    if (typeof message.id === 'number') {
      const { id, answer, error } = message as unknown as SimulatorReply;
      const request = this.pendingRequests.get(id);
      this.pendingRequests.delete(id);
      if (error === undefined) request?.resolve(answer);
      else request?.reject(new Error(error));
    }
  }
}

/**
 * The URL parameter `phone` names this phone as long as the tab is open, so that several can be
 * simulated.
 */
function phoneName(): string {
  const name = new URLSearchParams(location.search).get('phone');
  if (name) sessionStorage.setItem('phone', name);
  return encodeURIComponent(sessionStorage.getItem('phone') ?? 'phone');
}
