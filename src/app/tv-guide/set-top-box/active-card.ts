import { Service, signal } from '@angular/core';

/** Knows which card of a page shows its buttons, and which airings are busy. */
@Service({ autoProvided: false })
export class ActiveCard {
  /** The key of the card that shows its buttons. */
  readonly key = signal<string | undefined>(undefined);
  private readonly busyAirings = signal<readonly string[]>([]);

  clear = () => this.key.set(undefined);

  isBusy = (airingId: string) => this.busyAirings().includes(airingId);

  /**
   * Marks an airing as busy until the promise settles. On success the card's buttons are hidden,
   * unless another card was tapped meanwhile.
   */
  async markBusyWhile<Answer>(airingId: string, action: Promise<Answer>): Promise<Answer> {
    const key = this.key();
    this.busyAirings.update((all) => [...all, airingId]);
    const answer = await action.finally(() =>
      this.busyAirings.update((all) => all.toSpliced(all.lastIndexOf(airingId), 1)),
    );
    if (answer && this.key() === key) this.clear();
    return answer;
  }
}
