import { Service, signal } from '@angular/core';

/** Of all cards on a screen one shows its keys; those whose deed is under way show that. */
@Service({ autoProvided: false })
export class ActiveCard {
  readonly key = signal<string | undefined>(undefined);
  private readonly busyAirings = signal<readonly string[]>([]);

  clear = () => this.key.set(undefined);

  isBusy = (airingId: string) => this.busyAirings().includes(airingId);

  /**
   * Marks an airing's cards as busy until the deed is done. When it has worked, the keys which began it
   * give way to the poster; those of a card that was tapped since stay.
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
