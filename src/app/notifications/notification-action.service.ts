/*
 * Sends the user's answer to a notification to the cloud. `invokeNotificationAction` selects a
 * handler by type, which checks the pressed button, builds the body and waits for the request
 * through `answerOrThrow`. The promise resolves with the cloud's answer, with undefined for a
 * button that the handler doesn't know, or with 1 for a type without a handler. Toasts about a
 * skipped schedule or a switched channel follow only after a successful answer.
 */
import { inject, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { HomesState } from '../core/homes/homes-state';
import { formatTimeOfDay } from '../core/language/localized-time';
import { Err, makeErrObj, Ok } from '../core/model/http-error';
import { Notification } from '../core/model/support';
import { commandLifetimeMs } from '../core/rest/calls';
import { DataService } from '../core/rest/data.service';
import { Write } from '../core/rest/write';
import { LocalService } from '../core/storage/local.service';
import { parseHHmm, toTimestamp } from '../core/utils/time';
import { clockTimeIn, findOtherAccountZone } from '../core/utils/time-zone';
import { ReminderSignalFinder } from './reminder-signal-finder';

export interface NotificationAction {
  /** That of the pressed button; join requests also accept 'yes' and 'no'. */
  actionID: number | 'yes' | 'no';
}

/**
 * Callers need not have a complete notification, as only these two fields are read.
 */
type ActedNotification = Pick<Notification, 'type' | 'data'>;

/** Thrown if a reminder has no code for its channel. */
export const missingChannel = -1;

/** Performs the action that the user chose on a notification; rejects with the cloud's error. */
@Service()
export class NotificationActionService {
  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);
  private readonly local = inject(LocalService);
  private readonly reminderSignals = inject(ReminderSignalFinder);
  private readonly say = inject(Say);

  /**
   * The part of `data` that belongs to the type must be present, such as `schedule` for
   * 'SCHEDULE', because the handlers read it without a check.
   */
  async invokeNotificationAction(notification: ActedNotification, action: NotificationAction) {
    switch (notification.type) {
      case 'JOIN_HOME_REQUEST':
        return this.joinHomeAction(notification, action);
      case 'SCHEDULE':
        return this.scheduleAction(notification, action);
      case 'REMINDER':
        return this.reminderAction(notification, action);
      default:
        return 1;
    }
  }

  private async joinHomeAction({ data }: ActedNotification, { actionID }: NotificationAction) {
    const statuses = { 0: 'deleted', no: 'deleted', 1: 'confirm', yes: 'confirm' } as const;
    // Object keys are strings, so the number 1 finds the same entry as '1'. Thus 1 and 'yes'
    // confirm, 0 and 'no' delete, and a 2 gives undefined and sends nothing.
    const status = (statuses as Partial<Record<string, 'deleted' | 'confirm'>>)[actionID];
    if (!status) return undefined;
    const body = { status, req_id: data.join_home_request!, notification_id: data.noti_id! };
    return answerOrThrow((ok, err) => this.ds.postApproveJoinRequest(body, ok, err, true));
  }

  private async scheduleAction({ data }: ActedNotification, { actionID }: NotificationAction) {
    // Both buttons send a request: 0 with `is_cancelled` true, 1 with false.
    if (actionID !== 0 && actionID !== 1) return undefined;
    const body = {
      notification_id: data.noti_id!,
      is_cancelled: actionID === 0,
      schedule_id: data.schedule!.scheduleId,
    };
    const answer = await answerOrThrow((ok, err) => this.ds.postDismissSchedule(body, ok, err));
    if (!body.is_cancelled) return answer;
    const runsAt = toTimestamp(data.schedule!.action_time);
    // Compared after the answer has come, so a run whose time passed during the request no longer
    // counts as ahead.
    const isAhead = runsAt !== null && runsAt > Date.now();
    // The clocks are checked only for a run that is ahead, which spares loading the homes
    // otherwise. In doubt the toast names no time.
    if (!isAhead || !(await this.knowsClocksAtHome(new Date(runsAt))))
      this.say.toast('NotificationDispPage.skippedNext');
    else {
      // Schedules run by the clocks at home, also while the phone is in another time zone.
      const clockTime = clockTimeIn(this.local.getUser().timezone, new Date(runsAt));
      const { hour, mins } = parseHHmm(clockTime);
      this.say.toast('NotificationDispPage.skipped', { time: formatTimeOfDay(hour, mins) });
    }
    return answer;
  }

  /** The schedule may be of another user's home, whose time zone is unknown. */
  private async knowsClocksAtHome(at: Date) {
    const { _id: userId, timezone } = this.local.getUser();
    if (!findOtherAccountZone(timezone, at)) return true;
    // `refresh` is the executor of the promise and so receives `resolve` as its callback.
    await new Promise(this.homes.refresh);
    // The schedule isn't matched to a home, so all homes must be the user's own. A single one of
    // somebody else gives false, as does a list that is still undefined.
    return !!this.homes.homes()?.every(({ prim_user }) => prim_user?._id === userId);
  }

  private async reminderAction({ data }: ActedNotification, { actionID }: NotificationAction) {
    const notification_id = data.noti_id!;
    const reminder = data.reminder!;
    // Comes before the check of the codes, because unsetting a reminder needs none.
    if (actionID === 0) {
      const body = { notification_id, programid: reminder.programid };
      return answerOrThrow((ok, err) => this.ds.postUnsetReminder(body, ok, err));
    }
    if (actionID !== 1) return undefined;
    if (!reminder.codes) throw missingChannel;
    // Begins before the search: a channel that is tapped meanwhile counts. Its time includes the search.
    const write = new Write(2 * commandLifetimeMs);
    const signal = await this.reminderSignals.find(reminder);
    // Throws the same value as a reminder without codes, so callers can handle both alike.
    if (signal === 'no channel') throw missingChannel;
    // The user is told here already, and callers get an error with status 404, like that of a
    // missing record in the cloud.
    if (signal === 'no box') {
      this.say.gone('Gone.remote');
      throw makeErrObj({ status: 404, body: '' });
    }
    const { paired_ud, protocol, len, proto_name, wave_gap, codes, stb_type } = signal;
    const body = {
      epg_reminder_id: data.epg_reminder_id,
      channelid: signal.channelno,
      ir_device: signal.ir_appliance_id,
      device: signal.wd_id,
      paired_ud,
      protocol,
      len,
      proto_name,
      wave_gap,
      codes,
      stb_type,
      notification_id,
      freq: signal.freq,
      rpt_cnt: signal.rpt_cnt,
    };
    // Must use the `write` from above; one created here would miss what was tapped during the
    // search.
    const answer = await answerOrThrow((ok, err) =>
      this.ds.withOptions({ write }).postSwitchToChannelFromNotification(body, ok, err),
    );
    // Reached only on success, since a rejected request leaves the method at the `await`.
    const name = reminder.programname ?? reminder.channelname ?? '';
    this.say.topToast('EpgMainPage.playing', { name });
    return answer;
  }
}

/**
 * Turns the two callbacks of a request into a promise and passes on the answer or error unchanged.
 * As a constant it exists only once the module has run, which suffices because only methods use
 * it.
 */
const answerOrThrow = (request: (ok: Ok, err: Err) => void) =>
  new Promise<unknown>((resolve, reject) => request(resolve, reject));
