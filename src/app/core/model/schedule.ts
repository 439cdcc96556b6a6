import { CurtainDirection } from './scene';

/** What a schedule does, as the cloud tells it apart from the time. */
export interface ScheduleArgs {
  act_type?: 'switch' | 'regulate' | 'color' | 'brightness' | 'curtain';
  switch_state?: number;
  /** 0 to 99. */
  dimm_value?: number | null;
  color_value?: string | null;
  /** 0 to 255, as a text with two decimals. */
  brightness_value?: string | number | null;
  curtain_action?: CurtainDirection | null;
  temp_set?: number | string;
}

/** One timed action of one appliance, as the cloud lists it. */
export interface ScheduleRecord {
  _id: string;
  hour: number;
  mins: number;
  /** 0 Sunday to 6 Saturday; none when it runs once. */
  days: number[];
  isActive: boolean;
  isRepeat?: boolean;
  isTimed?: boolean;
  /** "irAction" is an air conditioner's. */
  actionType: string;
  /** Whether an air conditioner is turned on. */
  ir_state?: boolean;
  args?: ScheduleArgs;
}

/** One run of a schedule or routine. */
export interface ScheduleHistoryEntry {
  _id: string;
  action_time: string;
  success: boolean;
  /** What was set: on or off. */
  action: boolean;
  fail_reason?: string;
  switch_appliance_id?: { _id: string; name?: string } | null;
}
