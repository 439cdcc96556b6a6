/** The simulator's clock: real time plus an offset that `advance()` increases. */
export class Clock {
  private offsetMs = 0;
  private currentTaskTime: number | undefined;
  private tasks: { at: number; run: () => void }[] = [];
  private readonly timer = setInterval(() => this.advance(0), 50).unref();

  now = () => this.currentTaskTime ?? Date.now() + this.offsetMs;

  /** Runs a task at a time on this clock; the returned function cancels it. */
  runAt(time: number, run: () => void) {
    const task = { at: time, run };
    this.tasks.push(task);
    return () => {
      this.tasks = this.tasks.filter((other) => other !== task);
    };
  }

  wait = (ms: number) => new Promise<void>((resolve) => this.runAt(this.now() + ms, resolve));

  /** Moves the clock forward and runs the tasks due on the way in order, each at its own time. */
  advance(ms: number) {
    const until = this.now() + ms;
    for (;;) {
      const next = this.tasks.reduce<(typeof this.tasks)[0] | undefined>(
        (earliest, entry) =>
          entry.at <= until && entry.at < (earliest?.at ?? Infinity) ? entry : earliest,
        undefined,
      );
      if (!next) break;
      this.tasks = this.tasks.filter((task) => task !== next);
      this.currentTaskTime = next.at;
      try {
        next.run();
      } finally {
        this.currentTaskTime = undefined;
      }
    }
    this.offsetMs += ms;
  }

  reset() {
    this.tasks = [];
    this.offsetMs = 0;
  }

  stop = () => clearInterval(this.timer);
}
