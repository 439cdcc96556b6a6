import { inject, Service } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { filter, firstValueFrom } from 'rxjs';
import { ChannelMeta, ProviderChannelMap } from '../../core/model/guide';
import { Codeset, IrAppliance } from '../../core/model/infrared';
import { reading } from '../../core/pages/reading';
import { visitOf } from '../../core/pages/visit';
import { whenOnline } from '../../core/pages/when-online';
import { DataService } from '../../core/rest/data.service';
import { answerOf } from '../../core/requests';
import { Television } from '../../ui/remote/television-power';
import { GuideBox } from '../box/guide-box';

declare module '../../core/pages/page-records' {
  interface PageRecords {
    EpgMainPage: {
      channelGroupData: ChannelMeta;
      /** The id of the codeset. */
      codeset?: string | null | undefined;
      /** The blaster's own id and that of its record. */
      device_id: string;
      sb_id: string;
      ir_appliance: IrAppliance;
      tv_data: Television[];
      paired_tv: Television[];
    };
  }
}

/** The set-top box whose guide is open, with its remote and its provider's numbers. */
@Service({ autoProvided: false })
export class GuideState {
  private readonly ds = inject(DataService);
  private readonly visit = visitOf('EpgMainPage');
  readonly box = this.boxOf(this.visit());

  constructor() {
    const { box } = this;
    const visit = this.visit();
    if (!visit) return;
    let codeset: Promise<void> | undefined;
    const readCodeset = () =>
      (codeset ??= answerOf<Codeset[] | null>((ok, err) =>
        this.ds.getRemoteFromDb(visit.codeset, ok, err, false),
      ).then((found) => {
        box.codeset.set(found?.[0]);
        codeset = undefined;
      }));
    // It answers a second time when the phone's own copy is old.
    const numbers = reading<ProviderChannelMap>(
      (ok, err) => this.ds.getProviderMap(box.provider, ok, err, false),
      ([map, channels]) => {
        box.numbers.set(map);
        box.channelsByNumber.set(channels);
      },
    );
    if (box.provider) numbers.load();
    const hasNumbers = toObservable(numbers.state).pipe(filter((state) => state !== 'loading'));
    const numbersRead = box.provider && firstValueFrom(hasNumbers, { defaultValue: 'failed' });
    const settle = () => Promise.all([numbersRead, box.codeset() ?? readCodeset()]);
    whenOnline(settle);
    void settle();
    box.settle = settle;
  }

  private boxOf(visit: ReturnType<typeof this.visit>) {
    if (!visit) return new GuideBox({});
    const { channelGroupData: meta, ir_appliance: appliance, tv_data, paired_tv } = visit;
    const blaster = { _id: visit.sb_id, wd_id: visit.device_id };
    return new GuideBox({ appliance, blaster, meta, televisions: tv_data, paired: paired_tv[0] });
  }
}
