import { computed, DestroyRef, effect, inject, Injector } from '@angular/core';
import { CloudData } from './cloud-data';

/**
 * For a tap that needs what a screen reads: answers at once what is known, else as soon as it is, and
 * undefined when it cannot be had.
 */
export function whenLoaded<Answer>({
  value,
  status: state,
}: Pick<CloudData<Answer>, 'value' | 'status'>) {
  const injector = inject(Injector);
  const life = inject(DestroyRef);
  const isSettled = computed(() => value() !== undefined || state() !== 'loading');
  const settled = () =>
    new Promise<void>((done) => {
      const forget = life.onDestroy(done);
      const watch = effect(
        () => {
          if (!isSettled()) return;
          forget();
          watch.destroy();
          done();
        },
        { injector },
      );
    });
  return async (): Promise<Answer | undefined> => {
    if (!isSettled() && !life.destroyed) await settled();
    return value();
  };
}
