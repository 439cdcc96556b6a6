/** Passage mode, in which a lock stays open, as stored in the cloud. 1 means on, 2 off. */
export interface PassageConfig {
  passageMode?: number;
  isAllDay?: number;
  /** Minutes since midnight. */
  startDate?: number;
  endDate?: number;
  /** 1 (Monday) to 7 (Sunday); undefined if the lock does not support days. */
  weekDays?: number[];
  autoUnlock?: number;
}

/** Passage mode as edited by the user: whole hours, and days from 0 (Sunday) to 6. */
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

/** Whether the lock stays open at the same times. */
export function isSamePassageMode(one: PassageConfig, other: PassageConfig): boolean {
  if (!isPassageModeOn(one) || !isPassageModeOn(other))
    return isPassageModeOn(one) === isPassageModeOn(other);
  const toText = (config: PassageConfig) => {
    const { days, ...rest } = toPassageMode(config);
    return JSON.stringify([rest, days.toSorted()]);
  };
  return toText(one) === toText(other);
}
