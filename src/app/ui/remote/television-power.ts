import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { KeySender } from '../../core/infrared/key-sender';
import { CommMode, keysOf, remoteOf } from '../../core/infrared/key-signal';
import { DeviceInfo } from '../../core/model/device';
import { HttpErrorObject } from '../../core/model/http-error';
import { Codeset, IrAppliance } from '../../core/model/infrared';
import { DataService } from '../../core/rest/data.service';
import { answerOf } from '../../core/requests';
import { pickOne } from '../ask/pick-one';

/** A television of the home, with the name of its room. */
export type Television = IrAppliance & { room_name?: string | undefined };

/** Asks which of the televisions is meant; undefined when the user gave up. */
export function televisionPicker() {
  const say = inject(Say);
  const pick = pickOne();
  return (
    televisions: Television[],
    choice: { chosen?: Television | undefined; insists?: boolean } = {},
  ) =>
    pick(
      { head: '', ok: 'TelevisionPower.ok', ...choice },
      televisions.map((value) => ({
        label: say.text('TelevisionPower.inRoom', { name: value.name, room: value.room_name }),
        value,
      })),
    );
}

/**
 * Turns on or off the television that belongs to a set-top box: the home's only one, else the paired
 * one, else the one that the user picks. `failed` hears when its codeset cannot be read.
 */
export function televisionPower() {
  const ds = inject(DataService);
  const sender = inject(KeySender);
  const say = inject(Say);
  const pick = pickOne();
  const pickTelevision = televisionPicker();

  const askForKey = () =>
    pick<string>(
      { head: '', cancel: say.text('common.cancel'), ok: say.text('TelevisionPower.go') },
      [
        { label: say.text('TelevisionPower.on'), value: 'POWER ON' },
        { label: say.text('TelevisionPower.off'), value: 'POWER OFF' },
      ],
    );

  return async (
    televisions: Television[],
    paired: Television | undefined,
    mode: CommMode,
    devices?: Record<string, Partial<DeviceInfo>>,
    failed: (failure: HttpErrorObject) => void = () => undefined,
  ) => {
    const chosen =
      televisions.length === 1
        ? televisions[0]
        : paired?.remote_codeset
          ? paired
          : await pickTelevision(televisions);
    if (!chosen) return;
    const codesets = await answerOf<Codeset[] | null>((ok, err) =>
      ds.getRemoteFromDb(chosen.remote_codeset, ok, (failure) => {
        if (failure) failed(failure);
        err();
      }),
    );
    const codeset = codesets?.[0];
    const remote = codeset && remoteOf(chosen, codeset, devices);
    if (!remote) return;
    const key = keysOf(codeset)['POWER ON'] ? await askForKey() : 'POWER';
    if (key) await sender.press(remote, key, mode);
  };
}
