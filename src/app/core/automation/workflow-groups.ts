import { inject, Service } from '@angular/core';
import { HomeRecords } from '../homes/home-records';
import { homeTracker } from '../homes/home-tracker';
import { recordList } from '../homes/record-list';
import { WorkflowGroup } from '../model/workflow';
import { DataService } from '../rest/data.service';

/** The workflow groups of the current home. */
@Service()
export class WorkflowGroups {
  private readonly ds = inject(DataService).background;
  private readonly records = inject(HomeRecords);
  private readonly tracker = homeTracker();

  readonly list = recordList<WorkflowGroup>((ok, err) =>
    this.ds.getAllWorkflowGroups(this.records.home(), ok, err),
  );

  /** Loads them again, without keeping those of another home. */
  refresh() {
    const home = this.records.home();
    if (this.tracker.enter(home)) this.list.reset();
    if (home) this.list.load();
  }
}
