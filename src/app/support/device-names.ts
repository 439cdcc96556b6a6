import { DeviceType } from '../core/model/device-type';

/** The names of the types of devices, each by its identifier in a map of its own. */
export type DeviceNames = Record<string, string>[];

export const toDeviceNames = (types: DeviceType[]): DeviceNames =>
  types.map(({ identifier, alias_name }) => ({ [identifier]: alias_name }));

const nameOf = (identifier: string, dev_types: DeviceNames) =>
  dev_types.find((type) => Object.hasOwn(type, identifier))?.[identifier] || identifier;

/** Published texts write "{{IDENTIFIER}}", at the beginning of a word, for the name of a type of device. */
export const insertDeviceNames = (text: string, dev_types: DeviceNames) =>
  text.replace(/(?<=^| )\{\{([^{} ]+)\}\}/g, (_, identifier: string) =>
    nameOf(identifier, dev_types),
  );
