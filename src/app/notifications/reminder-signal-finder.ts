import { inject, Service } from '@angular/core';
import { setTopBoxType } from '../core/infrared/appliance-types';
import { HomeRecords } from '../core/homes/home-records';
import { blasterOf } from '../core/infrared/key-signal';
import { ChannelMeta, ProviderChannelMap } from '../core/model/guide';
import { Codeset, IrAppliance, IrAppliances } from '../core/model/infrared';
import { ProgrammeReminder } from '../core/model/support';
import { undefinedOnTimeout } from '../core/pages/undefined-on-timeout';
import { answerOf, Request } from '../core/requests';
import { DataService } from '../core/rest/data.service';
import { isIntact } from '../core/rest/schema';
import { LocalService } from '../core/storage/local.service';
import { isFromCodeset, switchToChannel } from '../core/utils/channels';

/** Finds the signal for a reminder's channel: the set-top box may have been replaced since it was set. */
@Service()
export class ReminderSignalFinder {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly records = inject(HomeRecords);

  /**
   * Resolves to the reminder with the signal for the home's set-top box of today. 'no box': there is none;
   * 'no channel': it cannot be tuned to the channel.
   */
  async find(reminder: ProgrammeReminder): Promise<ProgrammeReminder | 'no box' | 'no channel'> {
    const { box, isOwn, isKnown } = await this.findBox(reminder);
    if (!box) return isKnown ? 'no box' : reminder;
    const codesets = await this.load<Codeset[] | null>((ok, err) =>
      this.ds.background.getRemoteFromDb(box.remote_codeset, (found) => ok(found), err, false),
    );
    const codeset = codesets?.[0];
    const { _id: paired_ud = '', wd_id = '' } = blasterOf(box) ?? {};
    if (isOwn && (!codeset || isFromCodeset(reminder.codes, codeset)))
      return { ...reminder, ...(wd_id && { paired_ud, wd_id }) };
    const meta = await this.load<ChannelMeta>((ok, err) =>
      this.ds.background.getChannelGroupData(ok, err),
    );
    const numbers = await this.load<ProviderChannelMap>((ok, err) =>
      this.ds.background.getProviderMap(box.stb_provider_id ?? '', ok, err, false),
    );
    if (!codeset || !meta || !numbers) return 'no channel';
    const [channel] =
      Object.entries(meta[3].channels).find(
        ([, found]) => found?.channelname === reminder.channelname,
      ) ?? [];
    const [map] = numbers;
    const signal = switchToChannel(channel, meta, map, paired_ud, wd_id, [codeset], box._id);
    if (signal === 'NO CHANNEL') return 'no channel';
    const { channelid: channelno, ir_app: ir_appliance_id } = signal;
    return { ...reminder, ...this.ds.maskToggle(signal), channelno, ir_appliance_id, wd_id };
  }

  /** Returns the reminder's set-top box or the one that took its place, unless the lists are unknown. */
  private async findBox({ ir_appliance_id, wd_id }: ProgrammeReminder) {
    const { homes = [] } = this.local.getUser();
    const lists = await Promise.all(
      homes.map((home) =>
        this.load<IrAppliances>((ok, err) => this.ds.background.getIrAppliances(home, ok, err)),
      ),
    );
    const all = lists.flatMap((list) => list?.appliances ?? []);
    const isKnown = !!lists.length && lists.every((list) => !!list && isIntact(list));
    // The phone's own list may be older: it can name the reminder's box, but not prove that it is gone.
    const known = isKnown ? [] : (this.records.remotes.value()?.appliances ?? []);
    const own = [...all, ...known].find(({ _id }) => _id === ir_appliance_id);
    if (own || !isKnown) return { box: own, isOwn: !!own, isKnown };
    const isBox = (one: IrAppliance) => one.type === setTopBoxType && !!blasterOf(one);
    const inHome = lists[homes.indexOf(this.local.getCurrentHome() ?? '')]?.appliances ?? [];
    const [only, ...others] = inHome.filter(isBox);
    const successor = all.find((one) => isBox(one) && blasterOf(one)?.wd_id === wd_id);
    return { box: successor ?? (others.length ? undefined : only), isOwn: false, isKnown };
  }

  private load = <Answer>(request: Request<Answer>) => undefinedOnTimeout(answerOf(request));
}
