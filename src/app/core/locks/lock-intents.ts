/** Requests to the lock vendor's platform, which the cloud forwards. */
export const TT_API_INTENTS = {
  ADD_LOCK: 1,
  LOCK_DETAILS: 2,
  ADD_FINGERPRINT: 4,
  LIST_FINGERPRINTS: 5,
  DELETE_FINGERPRINT: 6,
  GENERATE_PASSCODE: 7,
  ADD_PASSCODE: 8,
  DELETE_PASSCODE: 9,
  LIST_KEYCARDS: 10,
  ADD_KEYCARD: 11,
  DELETE_KEYCARD: 12,
  SET_AUTOLOCKTIME: 13,
  LIST_PASSCODES: 14,
  INIT_GATEWAY: 15,
  UPLOAD_GATEWAY: 16,
  DELETE_GATEWAY: 17,
  GATEWAY_LOCK: 19,
  GATEWAY_UNLOCK: 20,
  GETPASSAGEMODE: 21,
  CONFIGPASSAGEMODE: 22,
  GATEWAY_BLE: 23,
  UPDATELOCKDATA: 24,
} as const;

/** Types from 5 on are valid repeatedly, every week or day. */
export const TT_PASSCODE_VALIDITY_TYPES = {
  ONE_TIME: 1,
  PERMANENT: 2,
  TIMED: 3,
  ERASE: 4,
  WEEKEND_CYCLIC: 5,
  DAILY_CYCLIC: 6,
  WORKING_DAYS_CYCLIC: 7,
  MONDAY_CYCLIC: 8,
  TUESDAY_CYCLIC: 9,
  WEDNESDAY_CYCLIC: 10,
  THURSDAY_CYCLIC: 11,
  FRIDAY_CYCLIC: 12,
  SATURDAY_CYCLIC: 13,
  SUNDAY_CYCLIC: 14,
} as const;

/** The `list` of a vendor's response; empty if it has an unexpected format. */
export function parseList<Item extends object>(response: unknown): Item[] {
  const { list } = Object(response) as { list?: unknown };
  return Array.isArray(list) ? list.filter((item): item is Item => item instanceof Object) : [];
}
