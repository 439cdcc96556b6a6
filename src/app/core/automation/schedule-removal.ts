import { inject, Service } from '@angular/core';
import { isCurtain } from '../homes/home-index';
import { UserDevice } from '../model/device';
import { HttpErrorObject } from '../model/http-error';
import { ScheduleRecord } from '../model/schedule';
import { failureOf, outcomeOf } from '../requests';
import { DataService } from '../rest/data.service';
import { stripCachePrefix } from '../utils/record-ids';

type Kind = 'switch' | 'curtain' | 'ir';

/**
 * Deletes the schedules of what is about to be deleted: they would go on, and no screen could stop them.
 * Resolves to false after a failure, which the user has been told.
 */
@Service()
export class ScheduleRemoval {
  private readonly ds = inject(DataService);

  removeOfRemote = (id: string) => this.remove('ir', id);

  /** Schedules of the remotes that use a blaster stay: they can get another one. */
  async removeOfDevice(device: UserDevice): Promise<boolean> {
    for (const { _id } of device.switch_appliances ?? [])
      if (!(await this.remove('switch', stripCachePrefix(_id)))) return false;
    return !isCurtain(device) || this.remove('curtain', device._id);
  }

  private async remove(kind: Kind, id: string): Promise<boolean> {
    const listed = await outcomeOf<ScheduleRecord[]>((ok, err) =>
      this.ds.getSchedules(kind, id, ok, err),
    );
    if (isFailed(listed.failure)) return false;
    for (const { _id: scheduleId } of listed.answer ?? []) {
      const failure = await failureOf((ok, err) =>
        this.ds.postDeleteSchedule({ scheduleId }, ok, err),
      );
      if (isFailed(failure)) return false;
    }
    return true;
  }
}

/** Another phone may have deleted them already. */
const isFailed = (failure?: HttpErrorObject) => !!failure && failure.status !== 404;
