/** A set-top box adds a digit that comes sooner to the number before. */
const pauseMs = 2500;

const pause = () => new Promise((resolve) => setTimeout(resolve, pauseMs));

/**
 * Dials one channel number at a time for each set-top box. Of those that are requested meanwhile only the
 * newest is dialled.
 */
export class NumberQueue {
  /** By set-top box: resolves when it is ready for another number. */
  private readonly ready = new Map<string, Promise<unknown>>();
  private readonly newest = new Map<string, unknown>();

  /** Resolves to undefined when a newer number has taken its place. */
  async run<Result>(box: string, dial: () => Promise<Result>): Promise<Result | undefined> {
    this.newest.set(box, dial);
    await this.ready.get(box);
    if (this.newest.get(box) !== dial) return undefined;
    const result = dial();
    this.ready.set(box, result.then(pause, pause));
    return result;
  }
}
