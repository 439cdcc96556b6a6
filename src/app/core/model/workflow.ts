import { CurtainDirection } from './scene';

/** The hours in which the triggers of a group may act; times of day are written as 100 × hours + minutes. */
export interface WorkflowGroup {
  _id: string;
  home_id?: string;
  name: string;
  starts_at: number;
  ends_at: number;
  room_id?: { _id: string; name: string } | null;
}

interface RoomAction {
  /** Record id of the device that does it, for infrared keys of the blaster. */
  device: string;
  room_id: string | null;
}

/** One thing that a workflow does. */
export type WorkflowAction = { _id?: string } & (
  | (RoomAction & {
      type: 'switch' | 'regulate';
      switch_no: number;
      /** 0 and 1, for a level 20 to 99. */
      switch_value: number;
      switch_appliance: string;
    })
  | (RoomAction & {
      type: 'ir';
      ir_action: 'POWER ON' | 'POWER OFF' | 'temp';
      ir_action_value: number | null;
      /** The appliance's own id. */
      ir_appliance: string;
    })
  | (RoomAction & { type: 'curtain'; curtain_action: CurtainDirection })
  | {
      type: 'notification';
      notification_heading: string;
      notification_message: string;
      home_id: string;
    }
  | { type: 'scene'; scene_id: string; sceneName: string }
);

/** One trigger of a group with what it sets off. */
export interface Workflow {
  _id: string;
  /** Sensor and comparison: "temp_above". */
  w_type: string;
  trigger_value: string | number;
  w_group: string;
  starts_at: number;
  ends_at: number;
  w_actions: WorkflowAction[];
  /** The output that a switch trigger watches, else 0. */
  sensor_no: number | string;
  enabled: boolean;
  /** Record id of the device that measures. */
  device_id: string;
}

interface NamedRecord {
  _id: string;
  name: string;
}

/** An action that was run; its room and its switch come with their names, as long as they exist. */
export interface ActionResult {
  type: string;
  is_success?: boolean;
  room_id?: NamedRecord | string | null;
  switch_appliance?: NamedRecord | string | null;
  [field: string]: unknown;
}

/** One run of a workflow. */
export interface WorkflowHistoryEntry {
  _id?: string;
  createdAt: string;
  w_type?: string;
  trigger_value?: number | string;
  /** What the device had reported. */
  executed_trigger_value?: number | string;
  action_result?: ActionResult[];
}
