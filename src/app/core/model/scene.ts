/** What a colour light shows beside being on; each choice has its own field. */
export interface LightValues {
  /** "#rrggbb" */
  color_value?: string;
  /** White level in per cent. */
  brightness_value?: number;
  /** "K" and the number of kelvin. */
  kelvin_value?: string;
  /** "#rrggbb", which stands for that temperature on screen. */
  kelvin_color?: string;
}

export type CurtainDirection = 'cart_up' | 'cart_down';

/** One thing that a scene does; `actionType` decides which fields there are. */
export interface SceneAction extends LightValues {
  /** Record id of the device that does it, for infrared keys of the blaster. */
  UDid: string;
  /** That device's own id. */
  device: string;
  actionType:
    | 'switchAction'
    | 'colorAction'
    | 'brightnessAction'
    | 'tempAction'
    | 'curtainAction'
    | 'irAction';
  /** Infrared actions have none. */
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
  /** In routines: 0 with a colour, 1 with a white. */
  white_channel?: 0 | 1;

  curtain_action?: CurtainDirection;

  ir_appliance_id?: string;
  ir_appliance?: string;
  ir_action?: 'POWER_ON' | 'POWER_OFF';
  func?: string;
  power_set?: string;

  /** Only the actions of routines have a time of their own. */
  hour?: number;
  mins?: number;
  days?: number[];
  isRepeat?: boolean;
}

/** A scene, played at a tap; with a `scheduleSceneName` a routine, which runs by the clock. */
export interface SceneRecord {
  _id: string;
  sceneName?: string;
  scheduleSceneName?: string;
  homeId?: string;
  actions: SceneAction[];
  /** How many appliances it acts on. */
  no_of_apps: number;
  isActive: boolean;
  /** A routine's start. */
  hour?: number;
  mins?: number;
  /** 0 Sunday to 6 Saturday, ascending. */
  days?: number[];
  user?: { _id?: string | undefined; name?: string | undefined } | undefined;
}

/** Scenes alone have this name. */
export type NamedScene = SceneRecord & { sceneName: string };
