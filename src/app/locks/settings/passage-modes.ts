import { inject, Service } from '@angular/core';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { outbox } from '../../core/homes/untold';
import { answerOf, failureOf, outcomeOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { isRefusedByCloud } from '../frame/lock-moment';
import { isSame, PassageConfig } from './passage-mode';

/** Whom the cloud leaves to tell the lock: the phone has done it over Bluetooth, or a gateway shall. */
export const tellers = { phone: 1, gateway: 2 };

interface Untold {
  home: string;
  has: PassageConfig;
  /** What the cloud may say instead. */
  old: PassageConfig[];
}

const about = (intent: number, UDid: string, home_id: string) => ({ intent, home_id, UDid });

/**
 * When locks stay open, as the cloud has written it down. Where a lock has said otherwise since, its word
 * counts, and the cloud is told again. `lock` is the id of its record.
 */
@Service()
export class PassageModes {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly untold = outbox<Untold>(
    'wubo_untoldPassage',
    async (ds, lock, { home, has, old }) => {
      const question = about(TT_API_INTENTS.GETPASSAGEMODE, lock, home);
      const { answer, failure } = await outcomeOf((ok, err) =>
        ds.postTongTongApi(question, ok, err),
      );
      // Otherwise another phone has changed it since.
      const isOld = old.some((one) => isSame(one, Object(answer) as PassageConfig));
      if (failure || !isOld) return failure;
      const order = about(TT_API_INTENTS.CONFIGPASSAGEMODE, lock, home);
      return failureOf((ok, err) =>
        ds.postTongTongApi({ ...order, type: tellers.phone, ...has }, ok, err),
      );
    },
  );

  /** Tells the cloud what it has missed. */
  readonly tellAll = this.untold.tellAll;

  async read(lock: string): Promise<PassageConfig | undefined> {
    const now = await this.ask(lock);
    const { has, old } = this.untold.get(lock) ?? {};
    return now && old?.some((one) => isSame(one, now)) ? has : now;
  }

  /** The lock has this, or may have it, and the cloud may say one of `others`. */
  keep(lock: string, has: PassageConfig, others: PassageConfig[]) {
    const known = this.untold.get(lock);
    const old = [...(known ? [known.has, ...known.old] : []), ...others];
    this.untold.keep(lock, { home: this.home(), has, old: old.filter((one) => !isSame(one, has)) });
  }

  /** Answers whether the cloud has it; undefined when nobody knows. */
  async write(lock: string, config: PassageConfig, type: number): Promise<boolean | undefined> {
    const order = about(TT_API_INTENTS.CONFIGPASSAGEMODE, lock, this.home());
    const failure = await failureOf((ok, err) =>
      this.ds.postTongTongApi({ ...order, type, ...config }, ok, err),
    );
    if (failure && isRefusedByCloud(failure)) return false;
    // Only the answer may have been lost.
    const now = failure ? await this.ask(lock) : config;
    const isKnown = now && isSame(now, config);
    if (isKnown) this.untold.forget(lock);
    return isKnown;
  }

  private ask = (lock: string) =>
    answerOf<PassageConfig>((ok, err) =>
      this.ds.postTongTongApi(
        about(TT_API_INTENTS.GETPASSAGEMODE, lock, this.home()),
        (answer) => ok(Object(answer) as PassageConfig),
        err,
      ),
    );

  private home = () => this.local.getCurrentHome() ?? '';
}
