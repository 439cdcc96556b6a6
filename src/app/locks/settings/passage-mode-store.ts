import { inject, Service } from '@angular/core';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { outbox } from '../../core/homes/outbox';
import { answerOf, failureOf, outcomeOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { isRefusedByCloud } from '../frame/lock-action-state';
import { isSamePassageMode, PassageConfig } from './passage-mode';

/** Whom the cloud leaves to tell the lock: the phone has done it over Bluetooth, or a gateway shall. */
export const appliedBy = { phone: 1, gateway: 2 };

interface UnsentPassageMode {
  home: string;
  has: PassageConfig;
  /** What the cloud may say instead. */
  old: PassageConfig[];
}

const createBody = (intent: number, UDid: string, home_id: string) => ({ intent, home_id, UDid });

/**
 * When locks stay open, as the cloud has written it down. Where a lock has said otherwise since, its word
 * counts, and the cloud is told again. `lock` is the id of its record.
 */
@Service()
export class PassageModeStore {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly outbox = outbox<UnsentPassageMode>(
    'wubo_untoldPassage',
    async (ds, lock, { home, has, old }) => {
      const question = createBody(TT_API_INTENTS.GETPASSAGEMODE, lock, home);
      const { answer, failure } = await outcomeOf((ok, err) =>
        ds.postTongTongApi(question, ok, err),
      );
      // Otherwise another phone has changed it since.
      const isOld = old.some((one) => isSamePassageMode(one, Object(answer) as PassageConfig));
      if (failure || !isOld) return failure;
      const order = createBody(TT_API_INTENTS.CONFIGPASSAGEMODE, lock, home);
      return failureOf((ok, err) =>
        ds.postTongTongApi({ ...order, type: appliedBy.phone, ...has }, ok, err),
      );
    },
  );

  /** Tells the cloud what it has missed. */
  readonly sendPending = this.outbox.flush;

  async load(lockId: string): Promise<PassageConfig | undefined> {
    const cloudConfig = await this.loadFromCloud(lockId);
    const { has, old } = this.outbox.get(lockId) ?? {};
    return cloudConfig && old?.some((one) => isSamePassageMode(one, cloudConfig))
      ? has
      : cloudConfig;
  }

  /** The lock has this, or may have it, and the cloud may say one of `others`. */
  keepPending(lockId: string, has: PassageConfig, cloudConfigs: PassageConfig[]) {
    const pending = this.outbox.get(lockId);
    const old = [...(pending ? [pending.has, ...pending.old] : []), ...cloudConfigs];
    this.outbox.put(lockId, {
      home: this.getHomeId(),
      has,
      old: old.filter((one) => !isSamePassageMode(one, has)),
    });
  }

  /** Answers whether the cloud has it; undefined when nobody knows. */
  async save(lockId: string, config: PassageConfig, applier: number): Promise<boolean | undefined> {
    const body = createBody(TT_API_INTENTS.CONFIGPASSAGEMODE, lockId, this.getHomeId());
    const failure = await failureOf((ok, err) =>
      this.ds.postTongTongApi({ ...body, type: applier, ...config }, ok, err),
    );
    if (failure && isRefusedByCloud(failure)) return false;
    // Only the answer may have been lost.
    const cloudConfig = failure ? await this.loadFromCloud(lockId) : config;
    const isSaved = cloudConfig && isSamePassageMode(cloudConfig, config);
    if (isSaved) this.outbox.remove(lockId);
    return isSaved;
  }

  private loadFromCloud = (lockId: string) =>
    answerOf<PassageConfig>((ok, err) =>
      this.ds.postTongTongApi(
        createBody(TT_API_INTENTS.GETPASSAGEMODE, lockId, this.getHomeId()),
        (answer) => ok(Object(answer) as PassageConfig),
        err,
      ),
    );

  private getHomeId = () => this.local.getCurrentHome() ?? '';
}
