import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { channel_num_finder } from '../core/help/channels';
import { Programme } from '../core/model/guide';
import { DataService } from '../core/rest/data.service';
import { ActiveCard } from './active-card';
import { channelNumberQuestion, isChannelNumber } from './channel-number';
import { GuideBox } from './guide-box';

/** What a screen knows better than the guide's tables. */
interface Told {
  channelname?: string;
  channelno?: string;
  mainprogramid?: string | null;
}

/**
 * Has the cloud remind the user of airings, and keeps the box's list of them. A reminder also carries
 * what tunes the box; when the channel's number is not known, the user is asked for it meanwhile.
 */
export function programmeReminders({ isPrefilled = false } = {}) {
  const active = inject(ActiveCard, { optional: true });
  const ds = inject(DataService);
  const say = inject(Say);
  const ask = channelNumberQuestion();

  /** Answers whether the cloud will remind the user; otherwise he knows why not. */
  const post = (box: GuideBox, airing: Programme, told: Told, typed?: string) => {
    const { _id: upid, id, starttime, programid, channelid, program } = airing;
    const { mainprogramname, name = '' } = program;
    const {
      channelname = box.channelName(channelid),
      channelno = String(channel_num_finder(channelid, box.numbers(), box.channels)),
      mainprogramid = program.mainprogramid,
    } = told;
    const tuning = typed ? box.tuningFor(typed) : box.tuningTo(channelid);
    const { codes, len, proto_name, protocol, wave_gap, mask } = tuning ?? {};
    const reminder = {
      upid,
      channelname,
      channelprogramid: id,
      programname: mainprogramname || name,
      starttime,
      programid,
      paired_ud: box.blaster?._id,
      device_id: box.blaster?.wd_id,
      ir_appliance_id: box.id,
      ir_app: box.id ?? undefined,
      ir_appliance_name: box.name,
      ...{ codes, len, proto_name, protocol, wave_gap, mask },
      stb_type: box.codeset()?.type,
      mainprogramid,
      ...(channelno !== 'unknown' && { channelno }),
    };
    const sent = new Promise<boolean>((done) =>
      ds.postSetReminder(
        reminder,
        ({ status, message = '' }) => {
          if (status === 0) say.toast(message);
          else if (status === 1)
            box.reminders.update((all) =>
              all.some(({ _id }) => _id === upid) ? all : [...all, airing],
            );
          done(status === 1);
        },
        () => done(false),
      ),
    );
    return active ? active.during(upid, sent) : sent;
  };

  /** The cloud forgets all airings of the programme. */
  const remove = ({ reminders }: GuideBox, { _id, programid }: Programme) => {
    const sent = new Promise<boolean>((done) =>
      ds.postUnsetReminder(
        { programid },
        () => {
          reminders.update((all) => all.filter((one) => one.programid !== programid));
          done(true);
        },
        () => done(false),
      ),
    );
    return active ? active.during(_id, sent) : sent;
  };

  const set = async (box: GuideBox, airing: Programme, told: Told = {}): Promise<boolean> => {
    if (!box.codeset()) {
      say.alert('EpgMainPage.cannotChange', 'EpgMainPage.notify');
      return false;
    }
    const isTunable = !!box.tuningTo(airing.channelid);
    const posted = post(box, airing, told);
    if (isTunable) {
      const isSet = await posted;
      if (isSet) active?.clear();
      return isSet;
    }
    active?.clear();
    const typed = await ask(box, airing.channelid, 'EpgMainPage.setReminder', isPrefilled);
    // Who gives up wants no reminder without the channel either.
    if (typed === undefined) return (await posted) && !(await remove(box, airing));
    if (!isChannelNumber(typed) || !box.tuningFor(typed)) {
      say.toast('EpgMainPage.invalidNumber');
      return posted;
    }
    if (!(await post(box, airing, told, typed))) return posted;
    say.toast('EpgMainPage.reminderSet');
    return true;
  };

  return { set, remove };
}
