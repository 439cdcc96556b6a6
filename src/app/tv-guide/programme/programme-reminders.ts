import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { channel_num_finder } from '../../core/utils/channels';
import { Airing, ReminderReply } from '../../core/model/guide';
import { DataService } from '../../core/rest/data.service';
import { answerOf, successOf } from '../../core/requests';
import { ActiveCard } from '../set-top-box/active-card';
import { boxWaiter } from '../set-top-box/box-waiter';
import { channelNumberPrompt, isChannelNumber } from '../set-top-box/channel-number-prompt';
import { SetTopBox } from '../set-top-box/set-top-box';
import type { AiringAction } from './programme-card';

/** Overrides what the guide's data says about the airing. */
interface ReminderDetails {
  channelname?: string;
  channelno?: string;
  mainprogramid?: string | null;
}

/** The airings that have a reminder, as far as loaded. */
export const getReminders = ({ reminders }: SetTopBox): readonly Airing[] =>
  reminders.value() ?? [];

/** Returns the action for a card; airings that have a reminder cannot get another. */
export const actionFor = (airing: Airing, action: AiringAction, box: SetTopBox): AiringAction =>
  action === 'remind' && getReminders(box).some(({ _id }) => _id === airing._id)
    ? 'reminded'
    : action;

function updateReminders({ reminders }: SetTopBox, update: (all: readonly Airing[]) => Airing[]) {
  reminders.value.update((all = []) => update(all));
  // Keeps a pending response from overwriting the change.
  reminders.markChanged();
}

/**
 * Adds and removes reminders. They contain the codes to tune the set-top box; if the channel's
 * number is unknown, the user is asked for it.
 */
export function programmeReminders({ isPrefilled = false } = {}) {
  const activeCard = inject(ActiveCard, { optional: true });
  const ds = inject(DataService);
  const say = inject(Say);
  const askChannelNumber = channelNumberPrompt();
  const waitForBox = boxWaiter();

  const markBusy = <Answer>(airing: Airing, action: Promise<Answer>) =>
    activeCard ? activeCard.markBusyWhile(airing._id, action) : action;

  /** Resolves to whether the reminder was set. */
  const sendReminder = (
    box: SetTopBox,
    airing: Airing,
    details: ReminderDetails,
    typedNumber?: string,
  ) => {
    const { _id: upid, id, starttime, programid, channelid, program } = airing;
    const { mainprogramname, name = '' } = program;
    const {
      channelname = box.channelName(channelid),
      channelno = String(channel_num_finder(channelid, box.channelNumbers(), box.channels)),
      mainprogramid = program.mainprogramid,
    } = details;
    const tuning = typedNumber ? box.tuningForNumber(typedNumber) : box.tuningForChannel(channelid);
    const { codes, len, proto_name, protocol, wave_gap, mask } = tuning ?? {};
    const blaster = box.blaster();
    const reminder = {
      upid,
      channelname,
      channelprogramid: id,
      programname: mainprogramname || name,
      starttime,
      programid,
      paired_ud: blaster?._id,
      device_id: blaster?.wd_id,
      ir_appliance_id: box.id,
      ir_app: box.id ?? undefined,
      ir_appliance_name: box.name(),
      codes,
      len,
      proto_name,
      protocol,
      wave_gap,
      mask,
      stb_type: box.codeset()?.type,
      mainprogramid,
      ...(channelno !== 'unknown' && { channelno }),
    };
    const sent = answerOf<ReminderReply>((ok, err) => ds.postSetReminder(reminder, ok, err));
    const result = sent.then((answer) => {
      const isSet = answer?.status === 1;
      if (answer && !isSet) say.toast(answer.message || 'common.notSaved');
      if (isSet) updateReminders(box, (all) => [...all.filter(({ _id }) => _id !== upid), airing]);
      // It may have been set although the response was lost.
      if (!answer) box.reminders.load();
      return isSet;
    });
    return markBusy(airing, result);
  };

  /** The cloud removes the reminders of all airings of the programme. */
  const remove = (box: SetTopBox, airing: Airing) => {
    const { programid } = airing;
    const request = successOf((ok, err) => ds.postUnsetReminder({ programid }, ok, err));
    const isOther = (other: Airing) => other.programid !== programid;
    const result = request.then((isRemoved) => {
      if (isRemoved) updateReminders(box, (all) => all.filter(isOther));
      // It may have been removed although the response was lost.
      else box.reminders.load();
      return isRemoved;
    });
    return markBusy(airing, result);
  };

  /** Resolves when the reminder is set, or the user has been told why not. */
  const set = async (
    box: SetTopBox,
    airing: Airing,
    details: ReminderDetails = {},
  ): Promise<unknown> => {
    if (!(await markBusy(airing, waitForBox(box)))) return undefined;
    if (!box.codeset()) return say.alert('EpgMainPage.cannotChange', 'EpgMainPage.notify');
    if (box.tuningForChannel(airing.channelid)) return sendReminder(box, airing, details);
    activeCard?.clear();
    // Cancelling removes all reminders of the programme: if there are others, this one is only sent
    // after the question.
    const isOnlyReminder = !getReminders(box).some(
      ({ programid }) => programid === airing.programid,
    );
    const sent = isOnlyReminder && sendReminder(box, airing, details);
    const typedNumber = await askChannelNumber(
      box,
      airing.channelid,
      'EpgMainPage.setReminder',
      isPrefilled,
    );
    // Cancelled: the reminder without a channel is not wanted either.
    if (typedNumber === undefined) return (await sent) && remove(box, airing);
    if (!isChannelNumber(typedNumber) || !box.tuningForNumber(typedNumber))
      return say.toast('EpgMainPage.invalidNumber');
    // Replaces the first reminder, so it must arrive later.
    await sent;
    return (
      (await sendReminder(box, airing, details, typedNumber)) &&
      say.toast('EpgMainPage.reminderSet')
    );
  };

  return { set, remove };
}
