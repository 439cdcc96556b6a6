/** When a lock stays open until it is closed by hand, as the cloud has it; 1 is on, 2 off. */
export interface PassageConfig {
  passageMode?: number;
  isAllDay?: number;
  /** Minutes of the day. */
  startDate?: number;
  endDate?: number;
  /** Monday, 1, to Sunday, 7; locks without it stay open on no particular days. */
  weekDays?: number[];
  autoUnlock?: number;
}

/** The same as the user chooses it: whole hours, and days as people's records count them, Sunday being 0. */
export interface PassageMode {
  on: boolean;
  allDay: boolean;
  from?: number | undefined;
  to?: number | undefined;
  days: readonly number[];
  autoUnlock: boolean;
}

export const isPassageModeOn = ({ passageMode }: PassageConfig) => passageMode === 1;

const toHour = (minutes = 0) => Math.floor(Number(minutes) / 60);
const toFlag = (on: boolean) => (on ? 1 : 2);

export const toPassageMode = (config: PassageConfig): PassageMode => ({
  on: isPassageModeOn(config),
  allDay: config.isAllDay === 1,
  ...(config.isAllDay === 2 && { from: toHour(config.startDate), to: toHour(config.endDate) }),
  days: (config.weekDays ?? []).filter((day) => day >= 1 && day <= 7).map((day) => day % 7),
  autoUnlock: config.autoUnlock === 1,
});

export const toPassageConfig = ({
  on,
  allDay,
  from = 0,
  to = 0,
  days,
  autoUnlock,
}: PassageMode) => ({
  passageMode: toFlag(on),
  autoUnlock: toFlag(autoUnlock),
  isAllDay: toFlag(allDay),
  startDate: allDay ? 0 : 60 * from,
  endDate: allDay ? 0 : 60 * to,
  weekDays: days.map((day) => day || 7).toSorted(),
});

/** Whether a lock stays open at the same times. */
export function isSamePassageMode(one: PassageConfig, other: PassageConfig): boolean {
  const [a, b] = [toPassageMode(one), toPassageMode(other)];
  const times = ({ days, ...passage }: PassageMode) => JSON.stringify([passage, days.toSorted()]);
  return a.on === b.on && (!a.on || times(a) === times(b));
}
