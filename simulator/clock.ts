/** The platform's own time: it follows the real one until someone moves it on. */
export class Clock {
  private aheadMs = 0;
  private moment: number | undefined;
  private due: { at: number; run: () => void }[] = [];
  private readonly beat = setInterval(() => this.advance(0), 50).unref();

  now = () => this.moment ?? Date.now() + this.aheadMs;

  /** Runs something at a time; what this returns calls it off. */
  at(time: number, run: () => void) {
    const entry = { at: time, run };
    this.due.push(entry);
    return () => {
      this.due = this.due.filter((other) => other !== entry);
    };
  }

  wait = (ms: number) => new Promise<void>((over) => this.at(this.now() + ms, over));

  /** Moves on, and lets what falls due on the way happen in its order and at its own time. */
  advance(ms: number) {
    const until = this.now() + ms;
    for (;;) {
      const next = this.due.reduce<(typeof this.due)[0] | undefined>(
        (first, entry) => (entry.at <= until && entry.at < (first?.at ?? Infinity) ? entry : first),
        undefined,
      );
      if (!next) break;
      this.due = this.due.filter((entry) => entry !== next);
      this.moment = next.at;
      try {
        next.run();
      } finally {
        this.moment = undefined;
      }
    }
    this.aheadMs += ms;
  }

  reset() {
    this.due = [];
    this.aheadMs = 0;
  }

  stop = () => clearInterval(this.beat);
}
