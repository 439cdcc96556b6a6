import { signal } from '@angular/core';
import { Err, hasResponse, Ok } from '../model/http-error';
import { CloudData } from './cloud-data';

/**
 * Brings the cloud to what the user chose last, one request at a time; `send` answers what the cloud holds
 * when it has agreed. Until then his choice is `wanted`, afterwards counts what is known: when no answer came,
 * that is read anew.
 */
export function optimisticChoice<Known, Choice = Known>(
  known: Pick<CloudData<Known>, 'value' | 'markChanged' | 'load'>,
  send: (choice: Choice, ok: Ok<Known>, err: Err) => void,
) {
  const pending = signal<Choice | undefined>(undefined);
  let isUnsure = false;

  const settle = (choice: Choice) => {
    const end = () => {
      const latest = pending()!;
      if (latest !== choice) return settle(latest);
      if (!isUnsure) return pending.set(undefined);
      isUnsure = false;
      known.load(end);
    };
    send(
      choice,
      (agreed) => {
        isUnsure = false;
        known.value.set(agreed);
        // An answer under way may not know of it.
        known.markChanged();
        end();
      },
      (failure) => {
        isUnsure ||= !hasResponse(failure);
        end();
      },
    );
  };
  const choose = (choice: Choice) => {
    const isBusy = pending() !== undefined;
    pending.set(choice);
    if (!isBusy) settle(choice);
  };
  return Object.assign(choose, { wanted: pending.asReadonly() });
}
