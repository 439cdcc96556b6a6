/*
 * Builds the rows by handing two actions to the shared key builder; the television action is left
 * out when there are no televisions.
 */
import { RemoteRow } from '../../ui/remote/remote-layout';
import { createSetTopBoxKeys } from '../../ui/remote/set-top-box-keys';
import { RemoteState } from './remote-state';

/** The keys of a set-top box. */
export const setTopBoxLayout = (remote: RemoteState): RemoteRow[] =>
  createSetTopBoxKeys(remote, {
    openDigits: () => remote.openNumPad(),
    toggleTelevision: remote.televisions().length ? () => remote.triggerTV() : undefined,
  });
