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

/** Cloud requests that delete a credential, by kind. */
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

/** A credential deleted from the lock: its id in the cloud, and whether the lock still had it. */
export interface DeletedCredential {
  id: unknown;
  wasKnown: boolean;
  /** Its validity: the cloud may reuse the id when the same number is added again. */
  period?: readonly [start: unknown, end: unknown];
  /** The lock was told to delete it, but has not confirmed. */
  isUnconfirmed?: boolean;
}

/** 'internet': the list cannot be loaded; 'missing': the home no longer has the lock. */
type ListFailure = 'internet' | 'missing';

/** The cloud's lists of a lock's credentials. `lockId` is the `_id` of the lock's record. */
@Service()
export class CredentialLists {
  private readonly ds = inject(DataService);
  private readonly refreshIfGone = refreshIfDeviceGone();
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

  /** Whether an unexpired credential with this number exists. */
  async checkExists(
    lockId: string,
    kind: CredentialKind,
    number: string,
  ): Promise<boolean | ListFailure> {
    const { number: numberField } = credentialFields[kind];
    const found = await this.findUnexpired(
      lockId,
      kind,
      (listed) => String(listed[numberField]) === number,
    );
    return typeof found === 'string' ? found : !!found;
  }

  /** Finds an unexpired credential. */
  findUnexpired = (
    lockId: string,
    kind: CredentialKind,
    matches: (credential: ListedCredential) => boolean,
  ) => this.findAny(lockId, kind, (one) => matches(one) && !hasExpired(kind, one));

  /** Whether the cloud still lists this one, and not a newer one with the same id. */
  async isListed(
    lockId: string,
    kind: CredentialKind,
    { id, period }: DeletedCredential,
  ): Promise<boolean | 'internet'> {
    const listed = await this.findAny(
      lockId,
      kind,
      (one) =>
        one[credentialFields[kind].id] === id &&
        (!period || String(period) === String([one.startDate, one.endDate])),
    );
    return listed === 'internet' ? listed : typeof listed === 'object';
  }

  private async findAny(
    lockId: string,
    kind: CredentialKind,
    matches: (credential: ListedCredential) => boolean,
  ): Promise<ListedCredential | undefined | ListFailure> {
    const { answer, failure } = await outcomeOf((ok, err) =>
      this.requestList(lockId, kind, ok, err, false, true),
    );
    this.refreshIfGone(failure);
    if (failure?.status === 404) return 'missing';
    // An invalid response says nothing about the list.
    const isList = isRecord(answer) && Array.isArray(answer.list ?? []);
    return isList ? parseList<ListedCredential>(answer).find(matches) : 'internet';
  }

  /** Removes a credential from the cloud's list. */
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
    // Silent: a lost response must not change the internet status, which triggers the next attempt.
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
