import { inject } from '@angular/core';
import { confirmAndSend } from '../../core/dialogs/confirm-dialog';
import { Say } from '../../core/dialogs/say.service';
import { alternateMask } from '../../core/utils/infrared-signals';
import { keysOf } from '../../core/infrared/key-signal';
import { Airing } from '../../core/model/guide';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { answerOf } from '../../core/requests';
import { SetTopBox } from '../set-top-box/set-top-box';
import { titleOf } from './posters';

/** The user waits for this request before the confirmation appears. */
const statusTimeoutMs = 8000;

/**
 * Returns the codes that make the set-top box record a channel, and stop again. Undefined if the
 * remote lacks a key for it, or has raw signals: the cloud only accepts codes.
 */
export function recordingCodes(box: SetTopBox, number: string) {
  const tuning = box.tuningForNumber(number);
  const { RECORD: record, STOP: stop } = keysOf(box.codeset());
  const isText = [tuning?.codes, record, stop].every((code) => code && typeof code === 'string');
  if (!isText) return undefined;
  // A separate toggle state: by the time this is sent, other keys have been pressed.
  let isMasked = false;
  const { codes: start_codeset } = alternateMask(
    { ...tuning, codes: [tuning?.codes, record].join(',') },
    { getMaskToggle: () => isMasked, setMaskToggle: (_box, next) => (isMasked = next) },
  );
  return { start_codeset, end_codeset: stop };
}

/** After a confirmation, schedules the recording of an airing or cancels an existing one. */
export function programmeRecorder() {
  const ds = inject(DataService);
  const local = inject(LocalService);
  const say = inject(Say);
  const confirm = confirmAndSend();

  return exclusiveAction(
    async (box: SetTopBox, airing: Airing, codes: ReturnType<typeof recordingCodes>) => {
      const { programid: program_id } = airing;
      const starttime = new Date(airing.starttime).toISOString();
      const endtime = new Date(airing.endtime).toISOString();
      const existing = await answerOf<{ exists?: boolean; record_id?: string }>((ok, err) =>
        ds
          .withOptions({ timeoutMs: statusTimeoutMs })
          .getRecordingStaus(program_id, starttime, ok, err, false),
      );
      if (!existing) return;
      const { exists, record_id = '' } = existing;
      if (exists)
        return confirm(
          {
            head: 'ProgramDetailsPage.recordingSet',
            text: 'ProgramDetailsPage.recordedText',
            cancel: 'ProgramDetailsPage.dontCancel',
            ok: 'common.cancel',
          },
          (ok, err) => ds.postCancelProgramRecording({ program_id, record_id }, ok, err),
          () => say.toast('ProgramDetailsPage.cancelled'),
        );
      const { protocol, len, proto_name, wave_gap } = box.codeset() ?? {};
      const blaster = box.blaster();
      const recording = {
        program_id,
        starttime,
        endtime,
        ...codes,
        paired_ud: blaster?._id,
        device: blaster?.wd_id,
        protocol,
        len,
        proto_name,
        wave_gap,
        homeId: local.getCurrentHome(),
        actionType: 'irAction',
      };
      return confirm(
        {
          head: 'ProgramDetailsPage.recordPrg',
          text: 'ProgramDetailsPage.programRecorded',
          notes: ['ProgramDetailsPage.oneAtATime'],
          ok: 'ProgramDetailsPage.record',
        },
        (ok, err) => ds.postRecordProgram(recording, ok, err),
        () => say.toast('ProgramDetailsPage.willRecord', { name: titleOf(airing.program) }),
      );
    },
  );
}
