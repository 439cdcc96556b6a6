/*
 * Provides the current home's groups as a record list, loaded through the background variant of
 * `DataService`; needs an injection context.
 */
import { inject } from '@angular/core';
import { HomeRecords } from '../core/homes/home-records';
import { recordList, RecordList } from '../core/homes/record-list';
import { GroupControl } from '../core/model/device';
import { DataService } from '../core/rest/data.service';

/** The groups of lights and switches of the current home. */
export function lightGroups(): RecordList<GroupControl> {
  const ds = inject(DataService).background;
  const records = inject(HomeRecords);
  // The home is read at each load, so a later change of home is respected.
  return recordList<GroupControl>((ok, err) => ds.getGroupControls(records.home(), ok, err));
}
