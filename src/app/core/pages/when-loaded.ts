import { computed, DestroyRef, effect, inject, Injector } from '@angular/core';
import { CloudData } from './cloud-data';

/**
 * Returns a function that waits for the data of a screen. It resolves to undefined when loading fails or
 * the caller is destroyed.
 */
export function whenLoaded<Answer>({ value, status }: Pick<CloudData<Answer>, 'value' | 'status'>) {
  const injector = inject(Injector);
  const caller = inject(DestroyRef);
  const hasEnded = computed(() => value() !== undefined || status() !== 'loading');
  const waitForEnd = () =>
    new Promise<void>((resolve) => {
      const removeHandler = caller.onDestroy(resolve);
      const watcher = effect(
        () => {
          if (!hasEnded()) return;
          removeHandler();
          watcher.destroy();
          resolve();
        },
        { injector },
      );
    });
  return async (): Promise<Answer | undefined> => {
    if (!hasEnded() && !caller.destroyed) await waitForEnd();
    return value();
  };
}
