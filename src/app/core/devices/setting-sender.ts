import { DestroyRef, inject } from '@angular/core';
import { EventsService } from '../events.service';
import { DeviceEventMessage, DeviceMessage } from '../model/device-message';
import { Err, HttpErrorObject, Ok } from '../model/http-error';

export interface Setting<Confirmation> {
  /** The device's own id (`wd_id`). */
  device: string;
  send: (ok: Ok, err: Err) => void;
  /** Returns a value for the message by which the device confirms the setting. */
  confirmation: (message: DeviceMessage) => Confirmation | undefined;
  /** For the confirmation, counted from the response to the request. */
  timeoutMs: number;
  /** Called for a confirmation after the timeout, or after the response to the request was lost. */
  onLateConfirmation?: (confirmation: Confirmation) => void;
}

export type SettingOutcome<Confirmation> =
  | { end: 'confirmed'; confirmation: Confirmation }
  | { end: 'timedOut' }
  | { end: 'refused'; failure?: HttpErrorObject | undefined };

/** Matches the device's event with this name, and with this value if one is given. */
export const matchEvent =
  (name: string, value?: string | number) =>
  ({ ev }: DeviceMessage): DeviceEventMessage['ev'] | undefined =>
    typeof ev === 'object' && ev.name === name && String(ev.val) === String(value ?? ev.val)
      ? ev
      : undefined;

/** The device has received a setting from the cloud. */
export const matchConfigReceived = matchEvent('CFG_RCVD', 1);

/** Matches any message of a device that is online at the broker. */
export const matchOnline = ({ status }: DeviceMessage) => Number(status) % 2 === 1 || undefined;

/**
 * Sends a setting and waits until the device confirms it. Stops when the caller is destroyed, unless
 * `answerAfterDestroy` is set.
 */
export function settingSender({ answerAfterDestroy = false } = {}) {
  const events = inject(EventsService);
  const caller = inject(DestroyRef);
  const subscriptions = new Set<() => void>();
  /** By device; a new setting for the device ends them. */
  const lateSubscriptions = new Map<string, () => void>();
  caller.onDestroy(() => {
    const ended = answerAfterDestroy ? lateSubscriptions : subscriptions;
    ended.forEach((unsubscribe) => unsubscribe());
  });

  return <Confirmation>(setting: Setting<Confirmation>) =>
    new Promise<SettingOutcome<Confirmation>>((resolve) => {
      const { device, timeoutMs } = setting;
      let state: 'waiting' | 'late' | 'over' = 'waiting';
      let timer: ReturnType<typeof setTimeout> | undefined;
      const unsubscribe = () => {
        state = 'over';
        clearTimeout(timer);
        events.unsubscribe('_mqt', onMessage);
        subscriptions.delete(unsubscribe);
      };
      const onMessage = (message: DeviceMessage) => {
        if (message.device_id !== device) return;
        const confirmation = setting.confirmation(message);
        if (confirmation === undefined) return;
        const isLate = state === 'late';
        unsubscribe();
        if (isLate) setting.onLateConfirmation?.(confirmation);
        else resolve({ end: 'confirmed', confirmation });
      };
      const fail = (outcome: SettingOutcome<Confirmation>) => {
        if (state !== 'waiting') return;
        resolve(outcome);
        // A refused setting never reached the device: it would confirm somebody else's.
        const isRefused = outcome.end === 'refused' && outcome.failure?.status;
        if (isRefused || caller.destroyed) return unsubscribe();
        state = 'late';
        lateSubscriptions.set(device, unsubscribe);
      };

      lateSubscriptions.get(device)?.();
      subscriptions.add(unsubscribe);
      // The confirmation may arrive before the response to the request.
      events.subscribe('_mqt', onMessage);
      setting.send(
        () => {
          if (state === 'waiting') timer = setTimeout(() => fail({ end: 'timedOut' }), timeoutMs);
        },
        (failure) => fail({ end: 'refused', failure }),
      );
    });
}
