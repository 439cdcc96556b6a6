import { Service, signal } from '@angular/core';

/** Of all cards on a screen one shows its keys; those whose deed is under way show that. */
@Service({ autoProvided: false })
export class ActiveCard {
  readonly key = signal<string | undefined>(undefined);
  private readonly working = signal<readonly string[]>([]);

  clear = () => this.key.set(undefined);

  isBusy = (airing: string) => this.working().includes(airing);

  /** Marks an airing's cards as busy until the deed is done. */
  async during<Answer>(airing: string, deed: Promise<Answer>): Promise<Answer> {
    this.working.update((all) => [...all, airing]);
    return deed.finally(() =>
      this.working.update((all) => all.toSpliced(all.lastIndexOf(airing), 1)),
    );
  }
}
