import { inject, Service } from '@angular/core';
import { refreshIfDeviceGone } from '../../core/devices/device-gone';
import { parseList, TT_API_INTENTS } from '../../core/locks/lock-intents';
import { Err, Ok } from '../../core/model/http-error';
import { isRecord } from '../../core/transport/device-report';
import { outcomeOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { credentialFields, CredentialKind, hasExpired, ListedCredential } from './credential';

const listIntents: Record<CredentialKind, number> = {
  fingerprint: TT_API_INTENTS.LIST_FINGERPRINTS,
  passcode: TT_API_INTENTS.LIST_PASSCODES,
  keycard: TT_API_INTENTS.LIST_KEYCARDS,
};

/** How the cloud is told of a deletion: what it is to do, and what else it wants to know. */
const deleteRequests = {
  fingerprint: {
    intent: TT_API_INTENTS.DELETE_FINGERPRINT,
    extraFields: () => ({ deleteType: 1 }),
  },
  passcode: {
    intent: TT_API_INTENTS.DELETE_PASSCODE,
    extraFields: (wasKnown: boolean) => ({ deleteType: wasKnown ? 1 : 2 }),
  },
  keycard: { intent: TT_API_INTENTS.DELETE_KEYCARD, extraFields: () => ({}) },
};

/** What no longer opens a lock: its id in the list, and whether the lock itself still knew it. */
export interface DeletedCredential {
  id: unknown;
  wasKnown: boolean;
}

/** What the cloud lists as opening a lock, one kind at a time; `lock` is the id of its record. */
@Service()
export class CredentialLists {
  private readonly ds = inject(DataService);
  private readonly ifGone = refreshIfDeviceGone();
  private readonly local = inject(LocalService);

  load(
    lockId: string,
    kind: CredentialKind,
    ok: Ok<ListedCredential[]>,
    err: Err,
    showLoader: boolean,
  ) {
    this.requestList(lockId, kind, (answer) => ok(parseList(answer)), err, showLoader);
  }

  /** Whether something of this number opens the lock, today or later; or why nobody knows. */
  async checkExists(
    lockId: string,
    kind: CredentialKind,
    number: string,
  ): Promise<boolean | 'internet' | 'missing'> {
    const { number: numberField } = credentialFields[kind];
    const found = await this.find(lockId, kind, (listed) => String(listed[numberField]) === number);
    return typeof found === 'string' ? found : !!found;
  }

  /** One that opens the lock, today or later; or why nobody knows. */
  async find(
    lockId: string,
    kind: CredentialKind,
    matches: (credential: ListedCredential) => boolean,
  ): Promise<ListedCredential | undefined | 'internet' | 'missing'> {
    const { answer, failure } = await outcomeOf((ok, err) =>
      this.requestList(lockId, kind, ok, err, false, true),
    );
    this.ifGone(failure);
    if (failure?.status === 404) return 'missing';
    // An answer that is no list says nothing.
    const isList = isRecord(answer) && Array.isArray(answer.list ?? []);
    return isList
      ? parseList<ListedCredential>(answer).find((one) => matches(one) && !hasExpired(kind, one))
      : 'internet';
  }

  /** Has the cloud list it no more. */
  remove(
    lockId: string,
    kind: CredentialKind,
    { id, wasKnown }: DeletedCredential,
    ok: Ok,
    err: Err,
    quiet: boolean,
  ) {
    const { intent, extraFields } = deleteRequests[kind];
    const home_id = this.local.getCurrentHome() ?? '';
    const idField = { [credentialFields[kind].id]: id };
    const body = { intent, home_id, UDid: lockId, ...idField, ...extraFields(wasKnown) };
    // Unasked, it is done again when the cloud is back: a lost answer would pass for that.
    const ds = quiet ? this.ds.withOptions({ silent: true }) : this.ds;
    ds.postTongTongApi(body, ok, err, !quiet, quiet);
  }

  private requestList(
    lockId: string,
    kind: CredentialKind,
    ok: Ok,
    err: Err,
    showLoader: boolean,
    quiet = false,
  ) {
    const home_id = this.local.getCurrentHome() ?? '';
    const body = { intent: listIntents[kind], home_id, UDid: lockId };
    this.ds.postTongTongApi(body, ok, err, showLoader, quiet);
  }
}
