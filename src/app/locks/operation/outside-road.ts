import { computed, inject, Service, signal } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { LockFinder, NoAccess } from '../../core/locks/lock-finder';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { HttpErrorObject } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { isRefused, LockFailure, LockState, unsure } from './lock-state';
import { OPENED_LOCK } from '../frame/opened-lock';
import { OutsideBattery } from './outside-battery';

/** The outside platform's code for a lock that does not open for gateways. */
const REMOTE_UNLOCK_ERROR = -4043;
/** How long the lock may take to obey the phone. */
const patienceMs = 30_000;

const noAccess = {
  bluetooth: 'ETTO102',
  internet: 'ETTO101',
  none: 'ETTO104',
  missing: 'ETTO104',
} as const satisfies Record<NoAccess, string>;

/** Operates a lock of the outside platform: through a gateway of the home, or from nearby. */
@Service({ autoProvided: false })
export class OutsideRoad {
  private readonly battery = inject(OutsideBattery);
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly finder = inject(LockFinder);
  private readonly local = inject(LocalService);
  private readonly opened = inject(OPENED_LOCK);
  private readonly state = inject(LockState);

  readonly hasGateway = this.opened.gateway_list.length > 0;
  /** The user's choice, although there is a gateway. */
  readonly prefersBluetooth = signal(false);
  readonly usesGateway = computed(() => this.hasGateway && !this.prefersBluetooth());

  throughGateway(locked: boolean) {
    const request = this.state.begin('command');
    const { GATEWAY_LOCK, GATEWAY_UNLOCK } = TT_API_INTENTS;
    this.ds.postTongGatewayApi(
      this.about(locked ? GATEWAY_LOCK : GATEWAY_UNLOCK),
      () => request.end({ at: 'operated', locked }),
      (failure) => request.end(this.refusal(locked, failure)),
      false,
      true,
    );
  }

  async fromNearby(locked: boolean) {
    const { wd_id } = this.opened.lock_obj;
    const search = this.state.begin('connecting');
    const access = await this.finder.find(wd_id, { quiet: false });
    // The lock does one thing at a time.
    await this.battery.wasRead;
    if (!search.isCurrent()) return;
    if (typeof access === 'string')
      return search.end({ at: 'failed', failure: this.state.failure(noAccess[access]) });
    const run = this.state.begin('command');
    // What the lock says later is shown all the same.
    const late: LockFailure = { at: 'failed', failure: this.state.failure('ET004'), ...unsure };
    run.after(patienceMs, () => run.show(late));
    try {
      await this.ble.tongTongOperateLock(locked, access.lockData, access.lockMac);
    } catch (error) {
      const { message: word } = error as Error;
      const { code, ...texts } = this.state.failure('ETTO103');
      const failure = { ...texts, code: word ? `${code} - ${word}` : code };
      // A link that broke leaves no word.
      return run.end({ at: 'failed', failure, ...(!word && unsure) });
    }
    run.end({ at: 'operated', locked });
    const action = `${locked ? 'locked' : 'unlocked'} using bluetooth`;
    const ignore = () => undefined;
    this.ds.postTongGatewayApi(
      { ...this.about(TT_API_INTENTS.GATEWAY_BLE), action },
      ignore,
      ignore,
    );
  }

  private about = (intent: number) => ({
    intent,
    home_id: this.local.getCurrentHome() ?? '',
    UDid: this.opened.lock_obj._id,
  });

  private refusal(locked: boolean, refused?: HttpErrorObject): LockFailure {
    const { code } = Object(refused?.error) as { code?: unknown };
    const isOff = Number(code) === REMOTE_UNLOCK_ERROR;
    const failure = this.state.failure(isOff ? 'ETGO102' : 'ETGO101');
    if (locked) failure.code = 'ETGO101';
    const hint = !locked && !isOff && { note: 'LockLockPage.noteRemoteUnlock' };
    const note = isRefused(refused) ? hint : unsure;
    return { at: 'failed', failure, nearby: { locked }, offersSettings: !locked, ...note };
  }
}
