import { IrSignal } from '../model/infrared';
import { XORStrings } from './ciphers';

/** Stores per appliance whether the next code has to be masked. */
export interface MaskToggles {
  getMaskToggle(appliance: string): boolean | undefined;
  setMaskToggle(appliance: string, masked: boolean): void;
}

/**
 * Masks every second code, modifying the signal. Otherwise the appliance would take two equal codes
 * for one long key press.
 */
export function alternateMask<Signal extends IrSignal>(
  signal: Signal,
  toggles: MaskToggles,
): Signal {
  const { ir_app: appliance, mask } = signal;
  if (!appliance || !mask) return signal;
  const maskAlternately = (code: string) => {
    const isMasked = !!toggles.getMaskToggle(appliance);
    toggles.setMaskToggle(appliance, !isMasked);
    return isMasked ? applyMask(code, String(mask)) : code;
  };
  if (signal.code) signal.code = maskAlternately(signal.code);
  else if (typeof signal.codes === 'string') {
    signal.codes = signal.codes.split(',').map(maskAlternately).join(',');
  }
  return signal;
}

/** Returns codes that are not numbers, such as raw signals, unchanged. */
export function applyMask(code: string, mask: string) {
  try {
    return XORStrings(code, mask);
  } catch {
    return code;
  }
}

const protocols: Record<number, number> = {
  2: 2,
  3: 6,
  4: 7,
  5: 12,
  6: 14,
  8: 11,
  9: 5,
  10: 8,
  11: 9,
  12: 6,
  15: 13,
  16: 16,
  101: 1,
  107: 3,
  113: 4,
  114: 10,
  115: 15,
  129: 129,
};

/** Converts the cloud's id of an infrared protocol to that of the blasters. */
export function get_protocol(id?: number): string | undefined {
  if (id === undefined) return undefined;
  const blaster = protocols[id] ?? (id >= 117 && id <= 179 ? id - 100 : undefined);
  return blaster?.toString();
}

/** Formats a raw signal for blasters on the LAN. */
export const getTypeTwoString = (signal: IrSignal) =>
  [
    String(signal.rpt_cnt).padStart(2, '0'),
    String(signal.len).padStart(4, '0'),
    String(signal.first_seq_len).padStart(3, '0'),
    String(signal.sec_seq_len).padStart(3, '0'),
    String(signal.freq).padStart(2, '0'),
    signal.code,
  ].join(':');

export type IrKind = 1 | 2 | 3 | 'ac';

/**
 * The request body that makes a blaster on the LAN send a signal. It must not be
 * URL-encoded.
 */
export function irLanBody(
  signal: IrSignal,
  kind: IrKind,
  toggles: MaskToggles,
): string | undefined {
  const proto = get_protocol(signal.protocol);
  switch (kind === 'ac' ? (Number(signal.type) === 3 ? 3 : 2) : kind) {
    case 1: {
      signal.type = 'protocol';
      const { code, len: length, rpt_cnt } = alternateMask(signal, toggles);
      return protocolBody({ codes: [code], proto, length, repeat: rpt_cnt || 1 });
    }
    case 2:
      signal.type = 'ircustom';
      return `type=ircustom&rawlen=${signal.len}&rawStr=${getTypeTwoString(signal)}&raw=anything`;
    case 3: {
      signal.type = 'protocol';
      const { t, f, p, m } = signal;
      return protocolBody({ proto, t, f, p, m, pAc: 1, codes: ['x'] });
    }
    default:
      return undefined;
  }
}

const protocolBody = (data: object) => `type=protocol&irdata=${JSON.stringify(data)}`;
