import { inject, signal } from '@angular/core';
import { Say } from '../dialogs/say.service';
import { isResponseLost } from '../model/http-error';
import { CloudData } from '../pages/cloud-data';
import { outcomeOf, Request } from '../requests';
import { CloudApi, DataService } from '../rest/data.service';
import { Write } from '../rest/write';
import { WriteQueue } from '../rest/write-queue';

interface ChoiceOptions<Choice> {
  /** Sends a choice by `cloud`. The record's id is what the calls are `about`. */
  send: (
    cloud: CloudApi,
    id: string,
    choice: Choice,
    ...callbacks: Parameters<Request<unknown>>
  ) => void;
  /** Stores an accepted choice, which the user may have replaced meanwhile. */
  onAccepted: (id: string, choice: Choice, isLatest: boolean) => void;
}

/**
 * Shows the user's latest choice for a record at once as `pending`, and sends it when the earlier writes about the
 * record have ended; choices that were replaced until then are not sent. After a failure it loads `data` again.
 */
export function optimisticChoice<Choice>(
  data: Pick<CloudData<unknown>, 'load'>,
  { send, onAccepted }: ChoiceOptions<Choice>,
) {
  const ds = inject(DataService);
  const say = inject(Say);
  const writes = inject(WriteQueue);
  const latest = signal<ReadonlyMap<string, { choice: Choice; write: Write }>>(new Map());

  const choose = async (id: string, choice: Choice) => {
    const write = new Write();
    const entry = { choice, write };
    const replaced = latest().get(id);
    if (replaced) replaced.write.isReplaced = true;
    const isLatest = () => latest().get(id) === entry;
    const clear = () =>
      isLatest() && latest.update((all) => new Map([...all].filter(([key]) => key !== id)));
    latest.update((all) => new Map(all).set(id, entry));

    const cloud = ds.withOptions({ write, loader: false });
    const outcome = await writes.run([id], write, async () =>
      isLatest() ? outcomeOf<unknown>((ok, err) => send(cloud, id, choice, ok, err)) : undefined,
    );
    const failure = outcome?.failure;
    if (outcome && !failure) onAccepted(id, choice, isLatest());
    if (write.isExpired && write.sentMs === undefined && isLatest()) say.toast('common.notSaved');
    // Without a response the choice stays until its result is known.
    const isLost = write.isExpired || isResponseLost(failure);
    if (!isLost) clear();
    if (!isLost && (!failure || failure.aborted)) return;
    await writes.whenFree(id);
    data.load(clear);
  };
  return Object.assign((id: string, choice: Choice) => void choose(id, choice), {
    pending: (id: string): Choice | undefined => latest().get(id)?.choice,
  });
}
