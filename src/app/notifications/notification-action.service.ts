import { inject, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { Err, makeErrObj, Ok } from '../core/model/http-error';
import { IrAppliances } from '../core/model/infrared';
import { Notification } from '../core/model/support';
import { undefinedOnTimeout } from '../core/pages/undefined-on-timeout';
import { DataService } from '../core/rest/data.service';
import { isIntact } from '../core/rest/schema';
import { LocalService } from '../core/storage/local.service';

export interface NotificationAction {
  /** The place of the pressed button; join requests are also answered by word. */
  actionID: number | 'yes' | 'no';
}

type ActedNotification = Pick<Notification, 'type' | 'data'>;

/** How an action fails for which the notification itself lacks something. */
export const missingChannel = -1;

/** Carries out what the user chose on a notification; fails with the cloud's failure. */
@Service()
export class NotificationActionService {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);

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
    const status = (statuses as Partial<Record<string, 'deleted' | 'confirm'>>)[actionID];
    if (!status) return undefined;
    const body = { status, req_id: data.join_home_request!, notification_id: data.noti_id! };
    return answerOrThrow((ok, err) => this.ds.postApproveJoinRequest(body, ok, err, true));
  }

  private async scheduleAction({ data }: ActedNotification, { actionID }: NotificationAction) {
    if (actionID !== 0 && actionID !== 1) return undefined;
    const body = {
      notification_id: data.noti_id!,
      is_cancelled: actionID === 0,
      schedule_id: data.schedule!.scheduleId,
    };
    return answerOrThrow((ok, err) => this.ds.postDismissSchedule(body, ok, err));
  }

  private async reminderAction({ data }: ActedNotification, { actionID }: NotificationAction) {
    const notification_id = data.noti_id!;
    const reminder = data.reminder!;
    if (actionID === 0) {
      const body = { notification_id, programid: reminder.programid };
      return answerOrThrow((ok, err) => this.ds.postUnsetReminder(body, ok, err));
    }
    if (actionID !== 1) return undefined;
    if (!reminder.codes) throw missingChannel;
    if (await this.findIsGone(reminder.ir_appliance_id)) {
      this.say.gone('Gone.remote');
      throw makeErrObj({ status: 404, body: '' });
    }
    const { paired_ud, protocol, len, proto_name, wave_gap, codes, stb_type } = reminder;
    const body = {
      epg_reminder_id: data.epg_reminder_id,
      channelid: reminder.channelno,
      ir_device: reminder.ir_appliance_id,
      device: reminder.wd_id,
      ...{ paired_ud, protocol, len, proto_name, wave_gap, codes, stb_type },
      notification_id,
      freq: reminder.freq,
      rpt_cnt: reminder.rpt_cnt,
    };
    const answer = await answerOrThrow((ok, err) =>
      this.ds.postSwitchToChannelFromNotification(body, ok, err),
    );
    const name = reminder.programname ?? reminder.channelname ?? '';
    this.say.topToast('EpgMainPage.playing', { name });
    return answer;
  }

  /** Whether none of the user's homes has the set-top box any more; its blaster would send all the same. */
  private async findIsGone(box?: string) {
    const { homes = [] } = this.local.getUser();
    const read = (home: string) =>
      undefinedOnTimeout(
        new Promise<IrAppliances | undefined>((done) =>
          this.ds.background.getIrAppliances(home, done, () => done(undefined)),
        ),
      );
    const lists = await Promise.all(homes.map(read));
    const lacksIt = (list?: IrAppliances) =>
      !!list && isIntact(list) && !list.appliances.some(({ _id }) => _id === box);
    return !!box && !!lists.length && lists.every(lacksIt);
  }
}

const answerOrThrow = (request: (ok: Ok, err: Err) => void) =>
  new Promise<unknown>((resolve, reject) => request(resolve, reject));
