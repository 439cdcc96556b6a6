/*
 * Finds out which television belongs to a set-top box and sends it a power key. The outer
 * functions call inject, so they must run in an injection context, such as a field initialiser;
 * the functions they return can be called later, on a tap. A toggle passes through choosing the
 * television, loading its codeset and choosing the key, and ends quietly as soon as one of these
 * yields nothing.
 */
import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { IrSender } from '../../core/infrared/ir-sender';
import { keysOf, toRemoteControl } from '../../core/infrared/key-signal';
import { HttpErrorObject } from '../../core/model/http-error';
import { Codeset, IrAppliance } from '../../core/model/infrared';
import { DataService } from '../../core/rest/data.service';
import { answerOf } from '../../core/requests';
import { pickOne } from '../prompts/pick-one';

export type Television = IrAppliance;

/** "Fan in Bedroom" */
export function nameWithRoom(say: Say, { name, room_id }: Pick<IrAppliance, 'name' | 'room_id'>) {
  const room = room_id?.name;
  return room ? say.translate('RemotePage.inRoom', { name, room }) : name;
}

/** Asks which television is meant; resolves to undefined when the user cancels. */
export function televisionPicker() {
  const say = inject(Say);
  const pick = pickOne();
  return (
    televisions: Television[],
    choice: { chosen?: Television | undefined; askAgain?: boolean } = {},
  ) =>
    pick(
      { head: 'TelevisionPower.choose', ok: 'TelevisionPower.ok', ...choice },
      televisions.map((value) => ({ label: nameWithRoom(say, value), value })),
    );
}

/**
 * Switches the television of a set-top box on or off: the home's only one, else the paired one,
 * else the one the user picks.
 */
export function televisionPowerToggle() {
  const ds = inject(DataService);
  const sender = inject(IrSender);
  const say = inject(Say);
  const pick = pickOne();
  const pickTelevision = televisionPicker();

  const askForKey = () =>
    pick<string>(
      { head: '', cancel: say.translate('common.cancel'), ok: say.translate('TelevisionPower.go') },
      [
        { label: say.translate('TelevisionPower.on'), value: 'POWER ON' },
        { label: say.translate('TelevisionPower.off'), value: 'POWER OFF' },
      ],
    );
  const showFailure = ({ message }: HttpErrorObject) =>
    message && say.alert('common.error', message);

  return async (televisions: Television[], paired: Television | undefined) => {
    // A paired television counts only if it has a codeset. With two televisions and a paired one
    // without a codeset, the user is asked.
    const chosen =
      televisions.length === 1
        ? televisions[0]
        : paired?.remote_codeset
          ? paired
          : await pickTelevision(televisions);
    if (!chosen) return;
    const id = chosen.remote_codeset;
    const codesets = await answerOf<Codeset[] | null>((ok, err) =>
      ds.getRemoteFromDb(id, ok, (failure) => {
        // The message is shown here, while err ends the wait.
        if (failure) showFailure(failure);
        err();
      }),
    );
    // Only the first codeset of the answer is used; an empty or null answer leads to the return
    // below.
    const codeset = codesets?.[0];
    const remote = codeset && toRemoteControl(chosen, id ?? '', codeset);
    if (!remote) return;
    // A codeset with POWER ON has separate keys for on and off, so the user must say which one is
    // meant. Otherwise POWER is sent without a question.
    const key = keysOf(codeset)['POWER ON'] ? await askForKey() : 'POWER';
    if (key) await sender.press(remote, key);
  };
}
