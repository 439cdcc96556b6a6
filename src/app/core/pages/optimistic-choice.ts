import { signal } from '@angular/core';
import { Err, hasResponse, Ok } from '../model/http-error';
import { CloudData } from './cloud-data';

/**
 * Shows the user's choice at once as `pending`, and sends the latest one, one request at a time. After a
 * lost response it loads `data` again. `send` responds with the new value of `data`.
 */
export function optimisticChoice<Value, Choice = Value>(
  data: Pick<CloudData<Value>, 'value' | 'markChanged' | 'load'>,
  send: (choice: Choice, ok: Ok<Value>, err: Err) => void,
) {
  const pending = signal<Choice | undefined>(undefined);
  let isResponseLost = false;

  const sendLatest = (choice: Choice) => {
    const onEnd = () => {
      const latest = pending()!;
      if (latest !== choice) return sendLatest(latest);
      if (!isResponseLost) return pending.set(undefined);
      isResponseLost = false;
      data.load(onEnd);
    };
    send(
      choice,
      (accepted) => {
        isResponseLost = false;
        data.value.set(accepted);
        data.markChanged();
        onEnd();
      },
      (failure) => {
        // After a sign-out nothing more is sent: the next user did not choose it.
        if (failure?.aborted) return pending.set(undefined);
        isResponseLost ||= !hasResponse(failure);
        onEnd();
      },
    );
  };
  const choose = (choice: Choice) => {
    const isBusy = pending() !== undefined;
    pending.set(choice);
    if (!isBusy) sendLatest(choice);
  };
  return Object.assign(choose, { pending: pending.asReadonly() });
}
