/** No phone is busy for that long: it slept, and has missed what was said meanwhile. */
const napMs = 3000;
const pulseMs = 1000;

/** Whether it has changed since now; what nobody knew before is no change. */
export function watchForChange<Value>(read: () => Value | undefined): () => boolean {
  let before = read();
  return () => {
    before ??= read();
    return read() !== before;
  };
}

/**
 * One order on its way, by one road or by several. It is repeated only while nothing newer is known of
 * what it is for: no other order, no word of the device that answers it, and no sleep of the phone.
 */
export class PendingCommand {
  /** It left the phone; before that no report can answer it. */
  isSent = false;
  /** What the cloud or the device has answered. */
  accepted?: boolean;
  /** It has an answer, or was withdrawn. */
  hasEnded = false;
  /** When the phone was last seen awake, once somebody looks. */
  private awakeMs = Infinity;
  private readonly cancellation = new AbortController();
  readonly signal = this.cancellation.signal;
  private readonly end = Promise.withResolvers<undefined>();
  /** Resolves when the device itself has answered, whatever became of it then. */
  readonly confirmed = this.end.promise;

  /**
   * `on` is the commanded state of an on/off order. `isAnswered` tells, at each report, whether the device
   * has obeyed, or somebody wanted something else since.
   */
  constructor(
    readonly on?: boolean,
    private readonly isConfirmed = () => false,
  ) {}

  /** Nothing of it leaves any more. */
  get isObsolete(): boolean {
    return this.hasEnded || this.hasSlept();
  }

  /** Its time is over after that long by the clock, which goes on while timers sleep with the phone. */
  startTimeout(timeoutMs: number, late: () => void = () => undefined) {
    const bornMs = (this.awakeMs = Date.now());
    const pulse = setInterval(() => {
      if (!this.hasSlept()) this.awakeMs = Date.now();
      if (Date.now() - bornMs < timeoutMs) return;
      clearInterval(pulse);
      late();
    }, pulseMs);
  }

  /** What of it is still waiting for an answer is given up. */
  cancel() {
    this.hasEnded = true;
    this.cancellation.abort();
  }

  /** The device told its state. */
  onReport() {
    if (!this.isSent || !this.isConfirmed()) return;
    this.hasEnded = this.accepted = true;
    this.end.resolve(undefined);
  }

  private hasSlept = () => Date.now() - this.awakeMs > napMs;
}
