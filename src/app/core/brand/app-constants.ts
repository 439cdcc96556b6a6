/*
 * Merges device display data, device type groups, link prefixes and numbered codes into one object
 * that the rest of the application can import. Small factories build the rows of the display
 * table, so that a row states just what sets it apart. Everything is computed once, when the
 * module loads. The spreads are shallow: a group such as MOTORS becomes a top-level key of its
 * own. The brand's record has to be spread last, because a later key replaces an earlier one of
 * the same name. The final `as const` restricts writes at compile time and freezes nothing at run
 * time.
 */
import { brandRecord } from './brand-record';

/**
 * The optional fields are absent, not empty, for types that have no use for them, so readers must
 * expect undefined.
 */
interface DeviceTypeDisplay {
  /** Width of the device's tile. */
  width: 'half' | 'full';
  /**
   * Not unique: WUBO_LOCK and SMART_DONGLE both have 8, and three types have 20. Code that sorts
   * by it must cope with ties.
   */
  orderBy: number;
  /** File name of its pictures. */
  img_group: string;
  /** Product family. */
  img_group2?: string;
  /** Dictionary key of the instructions to reset it after a failed configuration. */
  failed_text?: string;
}

/**
 * Builds a row without the optional fields. The width comes last so that it can be left out:
 * displayOf(1, 'WUBO_QIR') gives a half-width tile, and just the three WUBO_n_NODE rows ask for
 * 'full'.
 */
const displayOf = (
  orderBy: number,
  img_group: string,
  width: 'half' | 'full' = 'half',
): DeviceTypeDisplay => ({ width, orderBy, img_group });

/**
 * Extends displayOf with the family and the reset instructions that the switch rows share. It
 * passes no width, so these tiles are half wide: relay(9, 'SW_3_REL') gives width 'half', orderBy
 * 9 and img_group 'SW_3_REL', plus the two fixed texts.
 */
const relay = (orderBy: number, img_group: string): DeviceTypeDisplay => ({
  ...displayOf(orderBy, img_group),
  img_group2: 'QUEX',
  failed_text: 'PreConfigPage.resetBySwitch',
});

/**
 * Looked up by device type. The `undefined` in the type makes callers handle types without a row,
 * and these do occur: SMART_CAM and THERMOSTAT are in a group below but not here. The key need not
 * match the picture name, since several types borrow the pictures of another, as SW_1_PLUS_1 does
 * with those of SW_2_REL.
 */
const device_types: Record<string, DeviceTypeDisplay | undefined> = {
  WUBO_QIR: displayOf(1, 'WUBO_QIR'),
  WUBO_QIR_P: displayOf(20, 'WUBO_QIR'),
  IR_BLASTER_P: displayOf(20, 'WUBO_QIR'),
  WUBO_5_NODE: displayOf(3, 'WUBO_5_NODE', 'full'),
  WUBO_4_NODE: displayOf(4, 'WUBO_4_NODE', 'full'),
  WUBO_3_NODE: displayOf(5, 'WUBO_3_NODE', 'full'),
  WUBO_HEAVY_PLUG: displayOf(2, 'WUBO_HEAVY_PLUG'),
  WUBO_MOTOR: displayOf(7, 'WUBO_MOTOR'),
  WUBO_LOCK: displayOf(8, 'WUBO_LOCK'),
  SMART_DONGLE: displayOf(8, 'WUBO_QIR'),
  TRAVEL_ADAPTER: displayOf(6, 'TRAVEL_ADAPTER'),
  SW_3_REL: relay(9, 'SW_3_REL'),
  QUEX_1_US: relay(9, 'SW_1_REL'),
  SW_2_REL: relay(10, 'SW_2_REL'),
  SW_2_REL_L: relay(10, 'SW_2_REL'),
  SW_1_REL: relay(11, 'SW_1_REL'),
  SW_1_REL_N: relay(11, 'SW_1_REL'),
  SW_1_PLUS_1: relay(12, 'SW_2_REL'),
  SW_1_HEAVY: relay(13, 'SW_1_REL'),
  CURTAIN_DRIVER: displayOf(13, 'CURTAIN_DRIVER'),
  DOOR_BELL: displayOf(14, 'DOOR_BELL'),
  CHROMA: displayOf(15, 'CHROMA'),
  COLORS_BULB: displayOf(15, 'COLORS_BULB'),
  SMART_TA: displayOf(16, 'SMART_TA'),
  TOUCH_4_NODE: displayOf(20, 'TOUCH_4_NODE'),
  TOUCH_3_NODE: displayOf(21, 'TOUCH_3_NODE'),
  TOUCH_2_NODE: displayOf(22, 'TOUCH_2_NODE'),
  TOUCH_1_NODE: displayOf(23, 'TOUCH_1_NODE'),
  TOUCH_DIMMER: displayOf(24, 'TOUCH_3_NODE'),
};

/** The keys of each group are the device types that belong to it. */
const deviceGroups = {
  MOTORS: { WUBO_MOTOR: 1, SMART_MOTOR: 1 },
  LOCKS: { WUBO_LOCK: 1, SMART_LOCK: 1, SMART_LOCK_PRO: 1 },
  DONGLES: { SMART_DONGLE: 1 },
  CURTAINS: { CURTAIN_DRIVER: 1, TOUCH_CURT: 1 },
  DOOR_SENSORS: { DOOR_SENSOR: 1 },
  THERMOSTATS: { THERMOSTAT: 1 },
  TT_GATEWAYS: { SMART_GATEWAY: 1 },
  TY_SMART_CAM: { DOOR_BELL_PRO: 1, SMART_CAM: 1 },
} satisfies Record<string, Record<string, 1>>;

/** URLs to which a text or id is appended. */
const externalLinks = {
  channel_thumbs_base: `${CLOUD || '/cloud/'}images/epg_channel/`,
  product_images_base: `${CLOUD || '/cloud/'}images/product_images_`,
  video_pictures_base: 'https://img.youtube.com/vi/',
  google_search_deep_link: 'https://www.google.com/search?q=',
  youtube_search_deep_link: 'https://www.youtube.com/results?search_query=',
  imdb_search_link: 'https://www.imdb.com/find/?q=',
  imdb_page_link: 'https://www.imdb.com/title/',
  wikipedia_link: 'https://en.wikipedia.org/wiki/',
  ozee_deep_link: 'https://www.ozee.com/',
  zee5_deep_link: 'https://www.zee5.com/',
  hotstar_deep_link: 'https://www.hotstar.com/',
  eros_now_deep_link: 'https://erosnow.com/',
  youtube_deep_link: 'https://www.youtube.com/watch?v=',
  sony_liv_deep_link: 'https://www.sonyliv.com/',
  sun_nxt_deep_link: 'https://www.sunnxt.com/',
  ditto_tv_deep_link: 'https://www.dittotv.com/',
  voot_deep_link: 'https://www.voot.com/',
  spuul_deep_link: 'https://www.spuul.com/',
  yupp_tv_deep_link: 'https://www.yupptv.com/#!/play/',
  box_tv_deep_link: 'https://www.boxtv.com/',
};

/**
 * Returns its argument unchanged and matters just for the type. Callers may index the result with
 * any number and must handle undefined: GSM_DEVICE_HEALTH[2] is 'Normal', while
 * GSM_DEVICE_HEALTH[5] compiles and yields undefined. Without it, only the literal keys 1 to 4
 * would be accepted.
 */
const byNumber = (texts: Record<number, string | undefined>) => texts;

/** Constants shared by screens and services. Those of the brand override the common ones. */
export const AppConstants = {
  device_types,
  ...deviceGroups,
  ...externalLinks,

  WUBO_DEVICE_CONNECTIVITY_TYPES: { WIFI: 1, GSM: 2, WIFI_AND_GSM: 3, BLE: 4 },
  /** How a new device proves that it belongs to the user. */
  WUBO_DEVICE_AUTH_TYPES: { CS: 1, PIN: 2, CS_AND_PIN: 3 },
  THIRD_PARTY_DEVICE_TYPES: { NONE: 0, TongTong: 1, Ty: 2 },
  DEVICE_TYPE_RESET_PATTERN_TYPES: {
    POWER_ON_AND_OFF: 1,
    SWITCH_ON_AND_OFF: 2,
    HOLD_AND_PRESS_A_BUTTON: 3,
  },
  DEVICE_TYPE_AFTER_RESET_PATTERN_TYPES: {
    NONE: 1,
    BLINK_INDICATION_LIGHT: 2,
    BLINK_LIGHT: 3,
    LIGHT_COLOR_CHANGE: 4,
  },
  GSM_DEVICE_HEALTH: byNumber({ 1: 'Off', 2: 'Normal', 3: 'Overload', 4: 'Dry Run' }),
  GSM_DEVICE_HEALTH_COLORS: byNumber({ 1: 'red', 2: 'green', 3: 'red', 4: 'red' }),

  SMS_TOGGLE_PREFIX: 'R',
  SMS_LIST_USERS_PREFIX: 'LIST',
  SMS_ADD_USER_PREFIX: 'ADD',
  SMS_DELETE_USER_PREFIX: 'DEL',

  EVENTS: {
    REFRESH_DEVICES: 'REFRESH_DEVICES',
    REFRESH_USER_DEFAULTS: 'REFRESH_USER_DEFAULTS',
  },
  transition_pages: {
    PROGRAM_DETAILS: 'PROGRAM_DETAILS',
    CONFIGURATION: 'CONFIGURATION',
    COLOR_PICKER_PAGE: 'COLOR_PICKER_PAGE',
  },
  /** Dictionary keys of the message for an unreachable device. */
  unable_to_communicate_head: 'unableToCommunicate',
  unable_to_communicate_body: 'unableToCommunicate2',
  toggle_mask_temp_ir_app_id: 'TEMP_IR_APP_NOT_ADDED_YET',
  /** In kelvin. */
  COLOR_TEMP_RANGE: { MIN: 2000, MAX: 6535 },
  TUYA_DOOR_BELL_DPS: { POWER_SOURCE: 146 },
  DEFAULT_MOODS: [
    { name: 'Movie', color: '#ffc400' },
    { name: 'Relax', color: '#143633' },
    { name: 'Happy', color: '#e6c18a' },
    { name: 'Romantic', color: '#ff3300' },
    { name: 'Sleep', color: '#3b1e00' },
    { name: 'Party', color: '#dd00ff' },
  ],

  ...brandRecord,
} as const;
