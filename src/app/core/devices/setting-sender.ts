import { DestroyRef, inject } from '@angular/core';
import { EventsService } from '../events.service';
import { DeviceEventMessage, DeviceMessage } from '../model/device-message';
import { Err, HttpErrorObject, Ok } from '../model/http-error';

export interface Setting<Word> {
  /** The device's own id (`wd_id`). */
  device: string;
  /** Hands the setting over, by whatever road. */
  send: (ok: Ok, err: Err) => void;
  /** What the device says when it has taken the setting: an `event`, or its `presence`. */
  confirmation: (message: DeviceMessage) => Word | undefined;
  /** How long it may take to say so after the setting was handed over. */
  timeoutMs: number;
  /** It has said so after all: after the limit, or although the answer to the request was lost. */
  onLateConfirmation?: (word: Word) => void;
}

export type SettingOutcome<Word> =
  | { end: 'confirmed'; word: Word }
  | { end: 'timedOut' }
  | { end: 'refused'; failure?: HttpErrorObject | undefined };

/** The device's event of this name, with any value unless one is given. */
export const matchEvent =
  (name: string, value?: string | number) =>
  ({ ev }: DeviceMessage): DeviceEventMessage['ev'] | undefined =>
    typeof ev === 'object' && ev.name === name && String(ev.val) === String(value ?? ev.val)
      ? ev
      : undefined;

/** The device has taken what the cloud handed on. */
export const matchConfigReceived = matchEvent('CFG_RCVD', 1);

/** Any message of a device that the broker hears. */
export const matchOnline = ({ status }: DeviceMessage) => Number(status) % 2 === 1 || undefined;

/**
 * Sends settings to devices and waits for the device's own word, which may come before the answer to
 * the request. A new setting for a device ends the wait for a late word on the one before. Once the
 * caller is gone nothing is answered any more, unless `always`: then what was sent still has its outcome.
 */
export function settingSender({ always: answerAfterDestroy = false } = {}) {
  const events = inject(EventsService);
  const caller = inject(DestroyRef);
  const waits = new Set<() => void>();
  const lateWaits = new Map<string, () => void>();
  caller.onDestroy(() => (answerAfterDestroy ? lateWaits : waits).forEach((release) => release()));

  return <Word>({
    device,
    send,
    confirmation: word,
    timeoutMs: timeoutMs,
    onLateConfirmation: late,
  }: Setting<Word>) =>
    new Promise<SettingOutcome<Word>>((resolve) => {
      let state: 'waiting' | 'late' | 'over' = 'waiting';
      let limit: ReturnType<typeof setTimeout> | undefined;
      const release = () => {
        state = 'over';
        clearTimeout(limit);
        events.unsubscribe('_mqt', hear);
        waits.delete(release);
      };
      const hear = (message: DeviceMessage) => {
        const said = message.device_id === device ? word(message) : undefined;
        if (said === undefined) return;
        const isLate = state === 'late';
        release();
        if (isLate) late?.(said);
        else resolve({ end: 'confirmed', word: said });
      };
      const giveUp = (outcome: SettingOutcome<Word>) => {
        if (state !== 'waiting') return;
        resolve(outcome);
        // What was refused never reached the device: its next word is about what somebody else sent.
        const isRefused = outcome.end === 'refused' && outcome.failure?.status;
        if (isRefused || caller.destroyed) return release();
        state = 'late';
        lateWaits.set(device, release);
      };

      lateWaits.get(device)?.();
      waits.add(release);
      events.subscribe('_mqt', hear);
      send(
        () => {
          if (state === 'waiting') limit = setTimeout(() => giveUp({ end: 'timedOut' }), timeoutMs);
        },
        (failure) => giveUp({ end: 'refused', failure }),
      );
    });
}
