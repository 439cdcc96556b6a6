import { inject, Service } from '@angular/core';
import { HomeRecords } from '../homes/home-records';
import { recordList } from '../homes/record-list';
import { WorkflowGroup } from '../model/workflow';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';

/** The workflow groups of the home in use, for every page that shows or changes them. */
@Service()
export class WorkflowGroups {
  private readonly ds = inject(DataService).background;
  private readonly records = inject(HomeRecords);
  private readonly session = inject(SessionService);
  private loadedFor = '';

  readonly list = recordList<WorkflowGroup>((ok, err) =>
    this.ds.getAllWorkflowGroups(this.records.home(), ok, err),
  );

  /** Reads them anew; nothing of another home or user stays. */
  refresh() {
    const home = this.records.home();
    const of = `${this.session.endedCount()} ${home}`;
    if (of !== this.loadedFor) this.list.reset();
    this.loadedFor = of;
    if (home) this.list.load();
  }
}
