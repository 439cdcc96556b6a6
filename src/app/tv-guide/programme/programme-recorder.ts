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

/** So long the user waits for the question. */
const statusTimeoutMs = 8000;

/**
 * What has the set-top box record the channel with this number, and stop again. Nothing unless its
 * remote has keys for all of that; the cloud takes codes for it, and no raw signals.
 */
export function recordingCodes(box: SetTopBox, number: string) {
  const tuning = box.tuningForNumber(number);
  const { RECORD: record, STOP: stop } = keysOf(box.codeset());
  const isText = [tuning?.codes, record, stop].every((code) => code && typeof code === 'string');
  if (!isText) return undefined;
  // It is sent much later: the keys that are pressed until then alternate for themselves.
  let isMasked = false;
  const { codes: start_codeset } = alternateMask(
    { ...tuning, codes: [tuning?.codes, record].join(',') },
    { getMaskToggle: () => isMasked, setMaskToggle: (_box, next) => (isMasked = next) },
  );
  return { start_codeset, end_codeset: stop };
}

/** Has the cloud record an airing when it begins or, when it would already, calls that off; it asks first. */
export function programmeRecorder() {
  const ds = inject(DataService);
  const local = inject(LocalService);
  const say = inject(Say);
  const confirm = confirmAndSend();

  return exclusiveAction(
    async (box: SetTopBox, airing: Airing, codes: ReturnType<typeof recordingCodes>) => {
      const { programid: program_id } = airing;
      const [starttime, endtime] = [airing.starttime, airing.endtime].map((time) =>
        new Date(time).toISOString(),
      ) as [string, string];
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
          ok: 'ProgramDetailsPage.record',
        },
        (ok, err) => ds.postRecordProgram(recording, ok, err),
        () => say.toast('ProgramDetailsPage.willRecord', { name: titleOf(airing.program) }),
      );
    },
  );
}
