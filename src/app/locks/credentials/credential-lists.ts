import { inject, Service } from '@angular/core';
import { refreshIfDeviceGone } from '../../core/devices/if-device-gone';
import { listIn, TT_API_INTENTS } from '../../core/locks/lock-intents';
import { Err, Ok } from '../../core/model/http-error';
import { isRecord } from '../../core/transport/device-report';
import { outcomeOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { credentialFields, CredentialKind, hasExpired, ListedCredential } from './credential';

const intents: Record<CredentialKind, number> = {
  fingerprint: TT_API_INTENTS.LIST_FINGERPRINTS,
  passcode: TT_API_INTENTS.LIST_PASSCODES,
  keycard: TT_API_INTENTS.LIST_KEYCARDS,
};

/** How the cloud is told of a deletion: what it is to do, and what else it wants to know. */
const deletions = {
  fingerprint: { intent: TT_API_INTENTS.DELETE_FINGERPRINT, more: () => ({ deleteType: 1 }) },
  passcode: {
    intent: TT_API_INTENTS.DELETE_PASSCODE,
    more: (wasKnown: boolean) => ({ deleteType: wasKnown ? 1 : 2 }),
  },
  keycard: { intent: TT_API_INTENTS.DELETE_KEYCARD, more: () => ({}) },
};

/** What no longer opens a lock: its id in the list, and whether the lock itself still knew it. */
export interface Erased {
  id: unknown;
  wasKnown: boolean;
}

/** What the cloud lists as opening a lock, one kind at a time; `lock` is the id of its record. */
@Service()
export class CredentialLists {
  private readonly ds = inject(DataService);
  private readonly ifGone = refreshIfDeviceGone();
  private readonly local = inject(LocalService);

  read(
    lock: string,
    kind: CredentialKind,
    ok: Ok<ListedCredential[]>,
    err: Err,
    showLoader: boolean,
  ) {
    this.ask(lock, kind, (answer) => ok(listIn(answer)), err, showLoader);
  }

  /** Whether something of this number opens the lock, today or later; or why nobody knows. */
  async has(
    lock: string,
    kind: CredentialKind,
    number: string,
  ): Promise<boolean | 'internet' | 'missing'> {
    const { number: field } = credentialFields[kind];
    const one = await this.find(lock, kind, (listed) => String(listed[field]) === number);
    return typeof one === 'string' ? one : !!one;
  }

  /** One that opens the lock, today or later; or why nobody knows. */
  async find(
    lock: string,
    kind: CredentialKind,
    isIt: (one: ListedCredential) => boolean,
  ): Promise<ListedCredential | undefined | 'internet' | 'missing'> {
    const { answer, failure } = await outcomeOf((ok, err) =>
      this.ask(lock, kind, ok, err, false, true),
    );
    this.ifGone(failure);
    if (failure?.status === 404) return 'missing';
    // An answer that is no list says nothing.
    const isList = isRecord(answer) && Array.isArray(answer.list ?? []);
    return isList
      ? listIn<ListedCredential>(answer).find((one) => isIt(one) && !hasExpired(kind, one))
      : 'internet';
  }

  /** Has the cloud list it no more. */
  strikeOff(
    lock: string,
    kind: CredentialKind,
    { id, wasKnown }: Erased,
    ok: Ok,
    err: Err,
    quiet: boolean,
  ) {
    const { intent, more } = deletions[kind];
    const home_id = this.local.getCurrentHome() ?? '';
    const named = { [credentialFields[kind].id]: id };
    const body = { intent, home_id, UDid: lock, ...named, ...more(wasKnown) };
    // Unasked, it is done again when the cloud is back: a lost answer would pass for that.
    const ds = quiet ? this.ds.as({ silent: true }) : this.ds;
    ds.postTongTongApi(body, ok, err, !quiet, quiet);
  }

  private ask(
    lock: string,
    kind: CredentialKind,
    ok: Ok,
    err: Err,
    showLoader: boolean,
    quiet = false,
  ) {
    const home_id = this.local.getCurrentHome() ?? '';
    const body = { intent: intents[kind], home_id, UDid: lock };
    this.ds.postTongTongApi(body, ok, err, showLoader, quiet);
  }
}
