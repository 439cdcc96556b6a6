import { inject, Service } from '@angular/core';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { HttpErrorObject } from '../../core/model/http-error';
import { answerOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { cloudRefused } from '../frame/lock-moment';
import { isSame, PassageConfig } from './passage-mode';

/** Whom the cloud leaves to tell the lock: the phone has done it over Bluetooth, or a gateway shall. */
export const tellers = { phone: 1, gateway: 2 };

/**
 * When locks stay open, as the cloud has written it down. Where a lock has said otherwise since, its word
 * counts, and the cloud is told again. `lock` is the id of its record.
 */
@Service()
export class PassageModes {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  /** What the locks have, and what the cloud may say instead. */
  private readonly untold = new Map<string, { has: PassageConfig; old: PassageConfig[] }>();

  async read(lock: string): Promise<PassageConfig | undefined> {
    const now = await this.ask(lock);
    const untold = this.untold.get(lock);
    // Otherwise another phone has changed it since.
    if (!now || !untold?.old.some((one) => isSame(one, now))) return now;
    await this.write(lock, untold.has, tellers.phone);
    return untold.has;
  }

  /** The lock has this, and the cloud may go on saying one of the `old`. */
  keep = (lock: string, has: PassageConfig, old: PassageConfig[]) =>
    void this.untold.set(lock, { has, old: old.filter((one) => !isSame(one, has)) });

  /** Answers whether the cloud has it; undefined when nobody knows. */
  async write(lock: string, config: PassageConfig, type: number): Promise<boolean | undefined> {
    const failure = await new Promise<HttpErrorObject | undefined>((done) =>
      this.ds.postTongTongApi(
        { ...this.about(TT_API_INTENTS.CONFIGPASSAGEMODE, lock), type, ...config },
        () => done(undefined),
        (refusal = { status: 0 }) => done(refusal),
      ),
    );
    if (failure && cloudRefused(failure)) return false;
    // Only the answer may have been lost.
    const now = failure ? await this.ask(lock) : config;
    const isKnown = now && isSame(now, config);
    if (isKnown) this.untold.delete(lock);
    return isKnown;
  }

  private ask = (lock: string) =>
    answerOf<PassageConfig>((ok, err) =>
      this.ds.postTongTongApi(
        this.about(TT_API_INTENTS.GETPASSAGEMODE, lock),
        (answer) => ok(Object(answer) as PassageConfig),
        err,
      ),
    );

  private about = (intent: number, UDid: string) => ({
    intent,
    home_id: this.local.getCurrentHome() ?? '',
    UDid,
  });
}
