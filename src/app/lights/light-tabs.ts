import { percentToLevel } from '../core/utils/colours';
import { stripCachePrefix } from '../core/utils/record-ids';
import { GroupControl, LightChannels } from '../core/model/device';
import { LightAction } from '../core/rest/switches.calls';

/** What a light, or all lights of a group, are told; whom it is for is added where it is sent. */
export type LightCommand = Omit<LightAction, 'ud_id'>;

export const colourCommand = (value: string): LightCommand => ({
  type: 'MQTT_TOPIC_COLOR_RGB',
  value,
  white_channel: 0,
});
/** "K" and the kelvin. */
export const temperatureCommand = (value: string): LightCommand => ({
  type: 'MQTT_TOPIC_KELVIN',
  value,
});
export const brightnessCommand = (percent: number): LightCommand => ({
  type: 'MQTT_TOPIC_BRIGHTNESS',
  value: percentToLevel(percent),
  white_channel: 1,
});
export const whiteCommand: LightCommand = { type: 'USE_WHITE_ONLY', value: 1 };

export type LightTab = 'colors' | 'white' | 'www';

const tabsOf = ({ rgb_channel, white_channel, white_chanel, www_channel }: LightChannels) => [
  ...(rgb_channel ? ['colors' as const] : []),
  ...(white_channel || white_chanel ? ['white' as const] : []),
  ...(www_channel ? ['www' as const] : []),
];

/** What one light offers, and what it opens with. */
export function tabsOfLight(record?: LightChannels | null): {
  types: LightTab[];
  first: LightTab;
} {
  const types = record ? tabsOf(record) : ['colors' as const, 'white' as const];
  return { types, first: types.includes('www') ? 'www' : (types[0] ?? 'colors') };
}

/** What a group offers is all that its lights can; the last one that knows more than white decides what it opens with. */
export function tabsOfGroup(records: (LightChannels | null | undefined)[]): {
  types: LightTab[];
  first: LightTab;
} {
  const all = records.map((record) => tabsOf(record ?? {}));
  const types = (['colors', 'white', 'www'] as const).filter((type) =>
    all.some((own) => own.includes(type)),
  );
  const first = all.map((own) => own.findLast((type) => type !== 'white')).findLast((type) => type);
  return { types, first: first ?? 'colors' };
}

/** Whom a group's command is for: each light's device, by the light. */
export const deviceIdByLight = (members: GroupControl['devices']): Record<string, string> =>
  Object.fromEntries(
    members.map(({ switch_appliance, ud_id }) => [stripCachePrefix(switch_appliance), ud_id]),
  );
