import { Service, signal } from '@angular/core';

/** Of all cards on a screen one shows its keys; those whose deed is under way show that. */
@Service({ autoProvided: false })
export class ActiveCard {
  readonly key = signal<string | undefined>(undefined);
  private readonly working = signal<readonly string[]>([]);

  clear = () => this.key.set(undefined);

  isBusy = (airing: string) => this.working().includes(airing);

  /**
   * Marks an airing's cards as busy until the deed is done. When it has worked, the keys which began it
   * give way to the poster; those of a card that was tapped since stay.
   */
  async during<Answer>(airing: string, deed: Promise<Answer>): Promise<Answer> {
    const key = this.key();
    this.working.update((all) => [...all, airing]);
    const answer = await deed.finally(() =>
      this.working.update((all) => all.toSpliced(all.lastIndexOf(airing), 1)),
    );
    if (answer && this.key() === key) this.clear();
    return answer;
  }
}
