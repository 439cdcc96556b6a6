import { computed, inject, Signal } from '@angular/core';
import { LiveSwitch } from '../core/devices/live-device';
import { LiveDevices } from '../core/devices/live-devices';
import { homeRecords } from '../core/homes/home-records';
import { shownRecord } from '../core/homes/shown-record';
import { pageParams } from '../core/pages/page-params';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    SwitchStatsPage: SwitchPageParams;
    SwitchHistoryPage: SwitchPageParams;
  }
}

export interface SwitchPageParams {
  /** Id of the switch's record. */
  id: string;
  /** The device's own id (`wd_id`), and the switch's number on it. */
  device: string;
  no: number;
}

/** The switch that a page was opened for. The page closes when the switch is deleted. */
export function shownSwitch(
  page: 'SwitchStatsPage' | 'SwitchHistoryPage',
): Signal<LiveSwitch | undefined> {
  const liveDevices = inject(LiveDevices);
  const params = pageParams(page);
  // The page before has just loaded them.
  homeRecords(['devices'], 60_000);
  shownRecord(page, 'switches', () => params()?.id);
  return computed(() => {
    const { device = '', no = 0 } = params() ?? {};
    return liveDevices.find(device)?.switchAt(no);
  });
}
