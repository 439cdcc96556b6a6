/** State of a colour light that is on. Each kind of light setting has its own field. */
export interface LightValues {
  /** "#rrggbb" */
  color_value?: string;
  /** White level in percent. */
  brightness_value?: number;
  /** "K" followed by the kelvin. */
  kelvin_value?: string;
  /** "#rrggbb" to show for the colour temperature. */
  kelvin_color?: string;
}

export type CurtainDirection = 'cart_up' | 'cart_down';

/** An action of a scene. `actionType` determines which fields are set. */
export interface SceneAction extends LightValues {
  /** Record id of the device; for infrared actions that of the blaster. */
  UDid: string;
  /** The device's own id. */
  device: string;
  actionType:
    | 'switchAction'
    | 'colorAction'
    | 'brightnessAction'
    | 'tempAction'
    | 'curtainAction'
    | 'irAction';
  /** Not set for infrared actions. */
  act_type?: 'switch' | 'regulate' | 'color' | 'curtain';
  room_id: string | null;

  switch_appliance_id?: string | null;
  switch_no?: number | string | null;
  switch_state?: number | null;
  /** 0 to 99. */
  dimm_value?: number;
  name?: string;
  type?: string | null;
  schedule_scene_type?: string | null;
  /** Only in routines: 0 for a colour, 1 for white. */
  white_channel?: 0 | 1;

  curtain_action?: CurtainDirection;

  ir_appliance_id?: string;
  ir_appliance?: string;
  ir_action?: 'POWER_ON' | 'POWER_OFF';
  func?: string;
  power_set?: string;

  /** Only the actions of routines have a time. */
  hour?: number;
  mins?: number;
  days?: number[];
  isRepeat?: boolean;
}

/**
 * A scene, which the user starts; or a routine, which starts at a time and has a
 * `scheduleSceneName`.
 */
export interface SceneRecord {
  _id: string;
  sceneName?: string;
  scheduleSceneName?: string;
  homeId?: string;
  actions: SceneAction[];
  /** Number of appliances in the scene. */
  no_of_apps: number;
  isActive: boolean;
  /** Start time of a routine. */
  hour?: number;
  mins?: number;
  /** Sorted, from 0, Sunday, to 6, Saturday. */
  days?: number[];
  user?: { _id?: string | undefined; name?: string | undefined } | undefined;
}

/** A scene that is not a routine. */
export type NamedScene = SceneRecord & { sceneName: string };
