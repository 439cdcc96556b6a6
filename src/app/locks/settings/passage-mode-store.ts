import { inject, Service, signal } from '@angular/core';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { outbox } from '../../core/records/outbox';
import { answerOf, failureOf, outcomeOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { taskQueue } from '../../core/task-queue';
import { isRefusedByCloud } from '../frame/lock-action-state';
import { isSamePassageMode, PassageConfig } from './passage-mode';

/** Tells the cloud how the lock is updated: by the phone over Bluetooth, or through a gateway. */
export const appliedBy = { phone: 1, gateway: 2 };

interface UnsentPassageMode {
  home: string;
  has: PassageConfig;
  /** Values that the cloud may still have. */
  old: PassageConfig[];
}

const createBody = (intent: number, UDid: string, home_id: string) => ({ intent, home_id, UDid });

/**
 * Passage mode as stored in the cloud. Newer values from the lock take precedence until the cloud
 * has them. `lockId` is the `_id` of the lock's record.
 */
@Service()
export class PassageModeStore {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly outbox = outbox<UnsentPassageMode>(
    'wubo_untoldPassage',
    async (ds, lockId, { home, has, old }) => {
      const query = createBody(TT_API_INTENTS.GETPASSAGEMODE, lockId, home);
      const { answer, failure } = await outcomeOf((ok, err) => ds.postTongTongApi(query, ok, err));
      // Any other value means that another phone has changed it since.
      const isOld = old.some((one) => isSamePassageMode(one, Object(answer) as PassageConfig));
      if (failure || !isOld) return failure;
      const update = createBody(TT_API_INTENTS.CONFIGPASSAGEMODE, lockId, home);
      return failureOf((ok, err) =>
        ds.postTongTongApi({ ...update, type: appliedBy.phone, ...has }, ok, err),
      );
    },
  );

  private readonly queues = new Map<string, ReturnType<typeof taskQueue>>();

  /** Values that were sent to a gateway without a response, by lock. */
  private readonly unconfirmed = signal<Readonly<Record<string, PassageConfig | undefined>>>({});
  readonly isUnconfirmed = (lockId: string) => !!this.unconfirmed()[lockId];

  /** Sends values that the cloud has missed. */
  readonly sendPending = this.outbox.flush;

  /** Runs the saves of a lock one after another: the first one may go on after its page has closed. */
  runInSequence<Result>(lockId: string, save: () => Promise<Result>): Promise<Result> {
    const run = this.queues.get(lockId) ?? taskQueue();
    this.queues.set(lockId, run);
    return run(save);
  }

  async load(lockId: string): Promise<PassageConfig | undefined> {
    const cloudConfig = await this.loadFromCloud(lockId);
    const unconfirmed = this.unconfirmed()[lockId];
    if (unconfirmed && cloudConfig && isSamePassageMode(unconfirmed, cloudConfig))
      this.setUnconfirmed(lockId, undefined);
    const { has, old } = this.outbox.get(lockId) ?? {};
    return cloudConfig && old?.some((one) => isSamePassageMode(one, cloudConfig))
      ? has
      : cloudConfig;
  }

  /** The lock has or may have `has`, while the cloud may still have one of `cloudConfigs`. */
  keepPending(lockId: string, has: PassageConfig, cloudConfigs: PassageConfig[]) {
    const pending = this.outbox.get(lockId);
    const old = [...(pending ? [pending.has, ...pending.old] : []), ...cloudConfigs];
    this.outbox.put(lockId, {
      home: this.getHomeId(),
      has,
      old: old.filter((one) => !isSamePassageMode(one, has)),
    });
  }

  /** Resolves to whether the cloud has it; undefined if unknown. */
  async save(lockId: string, config: PassageConfig, applier: number): Promise<boolean | undefined> {
    const body = createBody(TT_API_INTENTS.CONFIGPASSAGEMODE, lockId, this.getHomeId());
    const failure = await failureOf((ok, err) =>
      this.ds.postTongTongApi({ ...body, type: applier, ...config }, ok, err),
    );
    if (failure && isRefusedByCloud(failure)) return false;
    // Only the response may have been lost, or the gateway is still at work.
    const cloudConfig = failure ? await this.loadFromCloud(lockId) : config;
    if (cloudConfig && isSamePassageMode(cloudConfig, config)) {
      this.outbox.remove(lockId);
      this.setUnconfirmed(lockId, undefined);
      return true;
    }
    if (applier === appliedBy.gateway) this.setUnconfirmed(lockId, config);
    return undefined;
  }

  private setUnconfirmed = (lockId: string, config: PassageConfig | undefined) =>
    this.unconfirmed.update((all) => ({ ...all, [lockId]: config }));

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
