import { inject, Service } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { IrSender } from '../../core/infrared/ir-sender';
import { Airing } from '../../core/model/guide';
import { DataService } from '../../core/rest/data.service';
import { HelpService } from '../../core/utils/help.service';
import { ActiveCard } from './active-card';
import { boxWaiter } from './box-waiter';
import { channelNumberPrompt, isChannelNumber } from './channel-number-prompt';
import { SetTopBox } from './set-top-box';

type Tuning = NonNullable<ReturnType<SetTopBox['tuningForNumber']>>;

/** What the user wanted to watch, for the cloud's statistics. */
interface TuneLog {
  channel?: string | undefined;
  programme?: string | undefined;
}

/** Dictionary keys of what the user is told while a channel is tuned. */
export interface TuningTexts {
  noRemoteTitle: string;
  noRemoteText: string;
  /** Confirms the typed channel number. */
  confirmLabel: string;
  switchingToNumber: string;
  invalidNumber: string;
}

const guideTexts: TuningTexts = {
  noRemoteTitle: 'EpgMainPage.cannotChange',
  noRemoteText: 'EpgMainPage.notify',
  confirmLabel: 'EpgMainPage.switchToChannel',
  switchingToNumber: 'EpgMainPage.switchingTo',
  invalidNumber: 'EpgMainPage.invalidNumber',
};

/**
 * Tunes a set-top box through its blaster, by channel or by number. Both methods resolve to whether
 * the signal was sent; failures are reported to the user.
 */
@Service({ autoProvided: false })
export class SetTopBoxTuner {
  private readonly activeCard = inject(ActiveCard, { optional: true });
  private readonly ds = inject(DataService);
  private readonly help = inject(HelpService);
  private readonly irSender = inject(IrSender);
  private readonly say = inject(Say);
  private readonly askChannelNumber = channelNumberPrompt();
  private readonly waitForBox = boxWaiter();
  private newestNumber?: { number: string } | undefined;
  /** Of several channels that were tapped while the box was loading only the last one counts. */
  private lastRequest = 0;

  /** Tunes to a channel of the guide; if its number is unknown, the user is asked for it. */
  async tuneToChannel(
    box: SetTopBox,
    channel: string,
    { airing, texts = guideTexts }: { airing?: Airing; texts?: TuningTexts } = {},
  ): Promise<boolean> {
    const request = ++this.lastRequest;
    const isStillOpen = await this.markBusy(airing, this.waitForBox(box));
    if (!isStillOpen || request !== this.lastRequest) return false;
    if (!box.codeset()) {
      this.say.alert(texts.noRemoteTitle, texts.noRemoteText);
      return false;
    }
    const tuning = box.tuningForChannel(channel);
    if (!tuning) {
      this.activeCard?.clear();
      const number = await this.askChannelNumber(box, channel, texts.confirmLabel);
      return number !== undefined && this.tuneToTypedNumber(box, channel, number, texts);
    }
    const programme = airing?.mainprogramid ?? airing?.programid;
    const isSent = await this.markBusy(airing, this.send(box, tuning, { channel, programme }));
    if (isSent && airing)
      this.say.topToast('EpgMainPage.playing', { name: airing.program.name ?? '' });
    return isSent;
  }

  /** Tunes to a number of the provider. */
  async tuneToNumber(box: SetTopBox, number: string, log?: TuneLog): Promise<boolean> {
    // The set-top box would read a number that is sent twice as a longer one.
    if (this.newestNumber?.number === number) return false;
    const tapped = { number };
    this.newestNumber = tapped;
    try {
      await box.whenRemoteLoaded();
      if (!box.remoteControl()) {
        this.say.alert('EpgMainPage.cannotChange', 'EpgMainPage.notify');
        return false;
      }
      const tuning = box.tuningForNumber(number);
      if (tuning) return await this.send(box, tuning, log);
      this.say.toast('EpgMainPage.invalidNumber');
      return false;
    } finally {
      if (this.newestNumber === tapped) this.newestNumber = undefined;
    }
  }

  private async tuneToTypedNumber(
    box: SetTopBox,
    channel: string,
    number: string,
    texts: TuningTexts,
  ): Promise<boolean> {
    const tuning = isChannelNumber(number) && box.tuningForNumber(number);
    if (!tuning) {
      this.say.toast(texts.invalidNumber);
      return false;
    }
    const sending = this.send(box, tuning, {});
    // Reported for the provider's list if that lacks it; this phone uses it even if the cloud refuses it.
    const report = { channel_id: channel, channel_no: number, provider_id: box.providerId() };
    if (box.channelNumbers()) this.ds.postSubmitChannelNumber(report, ignore, ignore);
    this.say.toast(texts.switchingToNumber, { number });
    return sending;
  }

  private async send(box: SetTopBox, tuning: Tuning, log?: TuneLog): Promise<boolean> {
    const remote = box.remoteControl();
    if (!remote) return false;
    const { channel = null, programme = null } = log ?? {};
    const payload =
      log && this.help.constructPayloadForSwitchToChannelLogs(box.providerId(), channel, programme);
    return this.irSender.dial(remote, tuning, payload);
  }

  private markBusy<Result>(airing: Airing | undefined, result: Promise<Result>): Promise<Result> {
    return airing && this.activeCard ? this.activeCard.markBusyWhile(airing._id, result) : result;
  }
}

const ignore = () => undefined;
