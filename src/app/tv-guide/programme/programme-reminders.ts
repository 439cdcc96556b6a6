import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { channel_num_finder } from '../../core/utils/channels';
import { Airing, ReminderReply } from '../../core/model/guide';
import { DataService } from '../../core/rest/data.service';
import { answerOf, successOf } from '../../core/requests';
import { ActiveCard } from '../set-top-box/active-card';
import { channelNumberPrompt, isChannelNumber } from '../set-top-box/channel-number-prompt';
import { SetTopBox } from '../set-top-box/set-top-box';
import type { AiringAction } from './programme-card';

/** What a screen knows better than the guide's tables. */
interface ReminderDetails {
  channelname?: string;
  channelno?: string;
  mainprogramid?: string | null;
}

/** The airings of which the user will be reminded, as far as is known. */
export const getReminders = ({ reminders }: SetTopBox): readonly Airing[] =>
  reminders.value() ?? [];

/** What a card offers that stands among others: no reminder is set twice. */
export const actionFor = (airing: Airing, action: AiringAction, box: SetTopBox): AiringAction =>
  action === 'remind' && getReminders(box).some(({ _id }) => _id === airing._id)
    ? 'reminded'
    : action;

function updateReminders({ reminders }: SetTopBox, update: (all: readonly Airing[]) => Airing[]) {
  reminders.value.update((all = []) => update(all));
  // An answer under way may not know of it.
  reminders.markChanged();
}

/**
 * Has the cloud remind the user of airings, and keeps the box's list of them. A reminder also carries
 * what tunes the box; when the channel's number is not known, the user is asked for it meanwhile.
 */
export function programmeReminders({ isPrefilled = false } = {}) {
  const activeCard = inject(ActiveCard, { optional: true });
  const ds = inject(DataService);
  const say = inject(Say);
  const askChannelNumber = channelNumberPrompt();

  const markBusy = <Answer>(airing: Airing, action: Promise<Answer>) =>
    activeCard ? activeCard.markBusyWhile(airing._id, action) : action;

  /** Answers whether the cloud will remind the user. */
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
      ...{ codes, len, proto_name, protocol, wave_gap, mask },
      stb_type: box.codeset()?.type,
      mainprogramid,
      ...(channelno !== 'unknown' && { channelno }),
    };
    const sent = answerOf<ReminderReply>((ok, err) => ds.postSetReminder(reminder, ok, err));
    const result = sent.then((answer) => {
      const isSet = answer?.status === 1;
      if (answer && !isSet) say.toast(answer.message || 'common.notSaved');
      if (isSet) updateReminders(box, (all) => [...all.filter(({ _id }) => _id !== upid), airing]);
      // It may be set although the answer was lost.
      if (!answer) box.reminders.load();
      return isSet;
    });
    return markBusy(airing, result);
  };

  /** The cloud forgets a programme with all its airings. */
  const remove = (box: SetTopBox, airing: Airing) => {
    const { programid } = airing;
    const request = successOf((ok, err) => ds.postUnsetReminder({ programid }, ok, err));
    const isOther = (one: Airing) => one.programid !== programid;
    const result = request.then((done) => {
      if (done) updateReminders(box, (all) => all.filter(isOther));
      // It may be forgotten although the answer was lost.
      else box.reminders.load();
      return done;
    });
    return markBusy(airing, result);
  };

  /** Over when the user has his reminder, or knows why not. */
  const set = async (
    box: SetTopBox,
    airing: Airing,
    details: ReminderDetails = {},
  ): Promise<unknown> => {
    await markBusy(airing, box.whenReady());
    if (!box.codeset()) return say.alert('EpgMainPage.cannotChange', 'EpgMainPage.notify');
    if (box.tuningForChannel(airing.channelid)) return sendReminder(box, airing, details);
    activeCard?.clear();
    // Where the programme has a reminder, taking back the new one would take that along: it waits.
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
    // Who gives up wants no reminder without the channel either.
    if (typedNumber === undefined) return (await sent) && remove(box, airing);
    if (!isChannelNumber(typedNumber) || !box.tuningForNumber(typedNumber))
      return say.toast('EpgMainPage.invalidNumber');
    // It takes the place of the first one, and must come after it.
    await sent;
    return (
      (await sendReminder(box, airing, details, typedNumber)) &&
      say.toast('EpgMainPage.reminderSet')
    );
  };

  return { set, remove };
}
