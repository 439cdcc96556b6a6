import { CurtainDirection } from './scene';

/** The action of a schedule. */
export interface ScheduleArgs extends AcPowerFields {
  act_type?: 'switch' | 'regulate' | 'color' | 'brightness' | 'curtain';
  switch_state?: number;
  /** 0 to 99. */
  dimm_value?: number | null;
  color_value?: string | null;
  /** 0 to 255, as a string with two decimals. */
  brightness_value?: string | number | null;
  curtain_action?: CurtainDirection | null;
}

/** A timed action of a single appliance. */
export interface ScheduleRecord {
  _id: string;
  hour: number;
  mins: number;
  /** 0, Sunday, to 6, Saturday; empty if it runs once. */
  days: number[];
  isActive: boolean;
  isRepeat?: boolean;
  isTimed?: boolean;
  /** "irAction" for air conditioners. */
  actionType: string;
  /** Whether an air conditioner is switched on. */
  ir_state?: boolean;
  args?: ScheduleArgs;
}

/** What a schedule does to a switch, light or curtain. */
export type ScheduleAction =
  | { act_type: 'switch'; actionType: 'switchAction'; switch_state: 0 | 1 }
  | { act_type: 'regulate'; actionType: 'switchAction'; dimm_value: number }
  | { act_type: 'color'; actionType: 'colorAction'; color_value: string | null; white_channel: 0 }
  | {
      act_type: 'brightness';
      actionType: 'brightnessAction';
      brightness_value: string | null;
      white_channel: 1;
    }
  | {
      act_type: 'curtain';
      actionType: 'curtainAction';
      curtain_action: CurtainDirection | null;
      type: 'curtain';
    };

/** What selects an air conditioner's infrared code; empty if its code table lacks the row. */
export interface AcPowerFields {
  /** 3: limits instead of a code table. Other types are sent only to replace a 3. */
  type?: number;
  power_set?: string | undefined;
  codeset?: string | undefined;
  func?: string | undefined;
  fan_set?: string | undefined;
  /** "COOL", "HEAT" ... */
  mode_set?: string | undefined;
  swing_set?: string | undefined;
  temp_set?: string | number | undefined;
}

interface AcAction extends AcPowerFields {
  actionType: 'irAction';
  ir_appliance_id: string;
  ir_state: boolean;
}

interface ScheduleBody {
  UDid: string | undefined;
  device: string | undefined;
  isActive: boolean;
  days: number[];
  isRepeat: boolean;
}

export type CreateScheduleRequest = ScheduleBody &
  ScheduleAction & {
    deviceId: string | undefined;
    id: string | undefined;
    switch_no: number | undefined;
    homeId: string | undefined;
    hour: number;
    mins: number;
    key: number;
    mobId: string;
    dimm_value?: number;
  };

/** Creates a schedule for an air conditioner. */
export interface CreateTimerRequest extends ScheduleBody, AcAction {
  homeId: string | undefined;
  hour: number;
  mins: number;
  createdTime: number;
  isTimed: false;
  isScheduleSceneItem: false;
}

export type EditScheduleRequest = ScheduleBody & {
  scheduleId: string;
  deviceId: string | undefined;
  isTimed: boolean | undefined;
  /** Two digits each, unlike in new schedules. */
  hour: string;
  mins: string;
  key: number;
  mobId: string;
  dimm_value: number | null;
} & (AcAction | (ScheduleAction & { switch_no: number | undefined; switch_state: 0 | 1 }));

/** One run of a schedule or routine. */
export interface ScheduleHistoryEntry {
  _id: string;
  action_time: string;
  success: boolean;
  /** Whether it switched on. */
  action: boolean;
  fail_reason?: string;
  switch_appliance_id?: { _id: string; name?: string } | null;
}
