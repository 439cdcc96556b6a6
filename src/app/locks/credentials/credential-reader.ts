/*
 * Builds a function that requests one kind of credential for a lock from the cloud and passes the
 * list taken from the answer to the caller's callback.
 */
import { inject } from '@angular/core';
import { listIn, TT_API_INTENTS } from '../../core/locks/lock-intents';
import { Err, Ok } from '../../core/model/http-error';
import { LockRecord } from '../../core/model/lock';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { CredentialKind, ListedCredential } from './credential';

const intents: Record<CredentialKind, number> = {
  fingerprint: TT_API_INTENTS.LIST_FINGERPRINTS,
  passcode: TT_API_INTENTS.LIST_PASSCODES,
  keycard: TT_API_INTENTS.LIST_KEYCARDS,
};

/** Reads what the cloud lists as opening a lock, one kind at a time. */
export function credentialReader(lock: () => LockRecord) {
  // Injected here, as the returned function may run later, outside an injection context.
  const ds = inject(DataService);
  const local = inject(LocalService);
  return (
    kind: CredentialKind,
    ok: Ok<ListedCredential[]>,
    err: Err,
    showLoader = false,
    quiet = false,
  ) => {
    // The home and the lock are read at each request, so a reader created once follows later
    // changes of both.
    const home_id = local.getCurrentHome() ?? '';
    const body = { intent: intents[kind], home_id, UDid: lock()._id };
    ds.postTongTongApi(body, (answer) => ok(listIn(answer)), err, showLoader, quiet);
  };
}
