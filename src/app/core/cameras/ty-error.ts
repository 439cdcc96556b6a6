/** An error of the camera platform. Some messages are a JSON array whose first item contains the text. */
export interface TyError {
  code?: number;
  message?: string;
}

const reasons: [key: string, codes: number[]][] = [
  ['TyService.internal', [102, 12004, 50511, 50514, 50515, 50516]],
  ['TyService.clock', [50502]],
  ['TyService.noInternet', [50408, 50501, 50504, 50507, 50512]],
];

/** Returns a dictionary key or the platform's own text, and the error code that support asks for. */
export function tyErrorText({ code = 0, message = '' }: TyError): [text: string, suffix: string] {
  const suffix = code ? `(ETX${code}WT)` : '';
  const [knownText] = reasons.find(([, codes]) => codes.includes(code)) ?? [];
  if (knownText) return [knownText, ` ${suffix}`];
  const reason = parseReason(message);
  if (reason) return [reason, ''];
  return [message || 'TyService.unknown', suffix && ` - ${suffix}`];
}

function parseReason(message: string): string | undefined {
  try {
    const [first] = JSON.parse(message) as { errorMsg?: string }[];
    return first?.errorMsg;
  } catch {
    return undefined;
  }
}
