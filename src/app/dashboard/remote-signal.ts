import { Codeset, IrKey, IrSignal } from '../core/model/infrared';

/** What a key of an air conditioner's remote adds: the cloud or the blaster knows its codes. */
export type KeySignal = IrSignal & { func?: string; codeset?: string; is_ac?: true };

type Key = string | IrKey | undefined;

/** The signal of a remote's key as the cloud takes it; nothing when the remote has no such key. */
export function cloudSignal(
  target: IrSignal,
  codesetId: string,
  codeset: Codeset,
  name: string,
): KeySignal | undefined {
  const { is_ac, type = 1, mask } = codeset;
  const signal = { ...target, ...(mask && { mask }) };
  if (is_ac) return { ...signal, func: name, codeset: codesetId, is_ac: true, type };
  const key: Key = codeset.keys?.[0]?.[name];
  if (!key) return undefined;
  if (typeof key === 'object') return { ...signal, ...raw(key, codeset) };
  const { protocol, len, proto_name, wave_gap, rpt_cnt, freq } = codeset;
  return given({ ...signal, protocol, code: key, len, proto_name, wave_gap, rpt_cnt, freq });
}

/** The same key for a blaster on the home network, which does not know the codes of air conditioners. */
export function homeSignal(
  target: IrSignal,
  codesetId: string,
  codeset: Codeset,
  name: string,
): KeySignal | undefined {
  const { is_ac, type, protocol, proto_name, keys = [] } = codeset;
  if (!is_ac) return cloudSignal(target, codesetId, codeset, name);
  if (type === 3) {
    const p = name === 'POWER ON' ? 'ON' : 'OFF';
    return given({ is_ac: true, protocol, proto_name, p, func: name, type });
  }
  // Their tables have a row for each state, which names the key that leads there.
  const row = keys[0]?.[name] ?? keys.find(({ func }) => func === name);
  return row ? raw(row as IrKey, codeset) : undefined;
}

function raw({ code, first_seq_len, sec_seq_len }: IrKey, { freq, rpt_cnt }: Codeset) {
  const len = Math.trunc(Number(first_seq_len)) + Math.trunc(Number(sec_seq_len));
  return given({ code, first_seq_len, sec_seq_len, len, freq, rpt_cnt });
}

/** Fields that the codeset does not have stay out of the record. */
const given = (fields: Record<string, unknown>) =>
  Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined),
  ) as KeySignal;
