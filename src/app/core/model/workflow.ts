import { CurtainDirection } from './scene';

/**
 * Shown to the user as a workflow: triggers that are active at the same hours. Times are hours ×
 * 100 + minutes.
 */
export interface WorkflowGroup {
  _id: string;
  home_id?: string;
  name: string;
  starts_at: number;
  ends_at: number;
  room_id?: { _id: string; name: string } | null;
}

interface RoomAction {
  /** Record id of the device; for infrared actions that of the blaster. */
  device: string;
  room_id: string | null;
}

/** An action of a workflow. */
export type WorkflowAction = { _id?: string } & (
  | (RoomAction & {
      type: 'switch' | 'regulate';
      switch_no: number;
      /** 0 or 1; for dimmers 20 to 99. */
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

/** Shown to the user as a trigger of a workflow, with its actions. */
export interface Workflow {
  _id: string;
  /** Sensor and comparison, such as "temp_above". */
  w_type: string;
  trigger_value: string | number;
  w_group: string;
  starts_at: number;
  ends_at: number;
  w_actions: WorkflowAction[];
  /** The output that a switch trigger watches; 0 for other triggers. */
  sensor_no: number | string;
  enabled: boolean;
  /** Record id of the device with the sensor. */
  device_id: string;
}

interface NamedRecord {
  _id: string;
  name: string;
}

/** The result of an action. Room and switch are objects unless they were deleted. */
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
  /** The reported value that started the run. */
  executed_trigger_value?: number | string;
  action_result?: ActionResult[];
}
