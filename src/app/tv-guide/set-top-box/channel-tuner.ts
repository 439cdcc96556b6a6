import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { HelpService } from '../../core/utils/help.service';
import { IrSender } from '../../core/infrared/ir-sender';
import { Airing } from '../../core/model/guide';
import { DataService } from '../../core/rest/data.service';
import { ActiveCard } from './active-card';
import { channelNumberPrompt, isChannelNumber } from './channel-number-prompt';
import { SetTopBox } from './set-top-box';

type Tuning = NonNullable<ReturnType<SetTopBox['tuningForNumber']>>;
/** For the statistics: which channel and programme the user wanted. */
export interface TuneLog {
  channel?: string | undefined;
  programme?: string | undefined;
}

/** Has the set-top box's blaster dial a channel; answers whether the signal went out. */
export function channelDialler() {
  const help = inject(HelpService);
  const sender = inject(IrSender);
  return async (box: SetTopBox, tuning: Tuning, wanted?: TuneLog) => {
    const { channel = null, programme = null } = wanted ?? {};
    const log =
      wanted && help.constructPayloadForSwitchToChannelLogs(box.providerId(), channel, programme);
    const remote = box.remoteControl();
    return !!remote && sender.dial(remote, tuning, log);
  };
}

/** A screen's own words for the steps of tuning; keys of the dictionary. */
export interface TunerTexts {
  /** Title and text when the box's remote is not known. */
  noRemote: [head: string, text: string];
  confirmLabel: string;
  /** Followed by the number that the user typed. */
  switching: string;
  invalid: string;
}

/**
 * Tunes the set-top box to a channel of the guide, and asks for its number when the provider's table
 * has none. Answers by which of both it was tuned; nothing when it was not, as the user knows by then.
 */
export function channelTuner(words: TunerTexts) {
  const active = inject(ActiveCard, { optional: true });
  const ds = inject(DataService);
  const say = inject(Say);
  const ask = channelNumberPrompt();
  const dial = channelDialler();

  const dialTyped = async (box: SetTopBox, channel: string, typed: string) => {
    const tuning = isChannelNumber(typed) && box.tuningForNumber(typed);
    if (!tuning) return say.toast(words.invalid);
    const sent = dial(box, tuning, {});
    const report = { channel_id: channel, channel_no: typed, provider_id: box.providerId() };
    ds.postSubmitChannelNumber(report, ignored, ignored);
    say.toast(words.switching, { number: typed });
    return (await sent) ? 'number' : undefined;
  };

  return async (box: SetTopBox, channel: string, airing?: Airing) => {
    const during = <Answer>(deed: Promise<Answer>) =>
      airing && active ? active.markBusyWhile(airing._id, deed) : deed;
    await during(box.whenReady());
    if (!box.codeset()) return say.alert(...words.noRemote);
    const tuning = box.tuningForChannel(channel);
    if (!tuning) {
      active?.clear();
      const typed = await ask(box, channel, words.confirmLabel);
      return typed === undefined ? undefined : dialTyped(box, channel, typed);
    }
    const programme = airing?.mainprogramid ?? airing?.programid;
    return (await during(dial(box, tuning, { channel, programme }))) ? 'channel' : undefined;
  };
}

function ignored() {
  // The number counts on this phone, whatever the cloud makes of it.
}
