import { DeviceType } from '../core/model/device-type';

/** Names of device types; each object has one identifier as its key. */
export type DeviceNames = Record<string, string>[];

export const toDeviceNames = (types: DeviceType[]): DeviceNames =>
  types.map(({ identifier, alias_name }) => ({ [identifier]: alias_name }));

const nameOf = (identifier: string, dev_types: DeviceNames) =>
  dev_types.find((type) => Object.hasOwn(type, identifier))?.[identifier] || identifier;

/** Replaces "{{IDENTIFIER}}" at the beginning of a word by the name of that device type. */
export const insertDeviceNames = (text: string, dev_types: DeviceNames) =>
  text.replace(/(?<=^| )\{\{([^{} ]+)\}\}/g, (_, identifier: string) =>
    nameOf(identifier, dev_types),
  );
