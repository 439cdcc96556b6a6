import { LightChannels } from '../core/model/device';

/** A tab of the colour picker; `www` is warm white. */
export type LightTab = 'colors' | 'white' | 'www';

const tabsOf = ({ rgb_channel, white_channel, white_chanel, www_channel }: LightChannels) => [
  ...(rgb_channel ? ['colors' as const] : []),
  ...(white_channel || white_chanel ? ['white' as const] : []),
  ...(www_channel ? ['www' as const] : []),
];

/** The tabs for a light, and the one that opens first. */
export function tabsOfLight(record?: LightChannels | null): {
  tabs: LightTab[];
  first: LightTab;
} {
  const tabs = record ? tabsOf(record) : ['colors' as const, 'white' as const];
  return { tabs, first: tabs.includes('www') ? 'www' : (tabs[0] ?? 'colors') };
}

/**
 * The tabs that any light of a group supports. The last light with more than white decides which
 * one opens first.
 */
export function tabsOfGroup(records: (LightChannels | null | undefined)[]): {
  tabs: LightTab[];
  first: LightTab;
} {
  const all = records.map((record) => tabsOf(record ?? {}));
  const tabs = (['colors', 'white', 'www'] as const).filter((tab) =>
    all.some((lightTabs) => lightTabs.includes(tab)),
  );
  const first = all
    .map((lightTabs) => lightTabs.findLast((tab) => tab !== 'white'))
    .findLast((tab) => tab);
  return { tabs, first: first ?? 'colors' };
}
