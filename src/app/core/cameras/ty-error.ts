/** How the camera platform refuses. Some messages are the JSON of a list whose first item has the reason. */
export interface TyError {
  code?: number;
  message?: string;
}

const reasons: [key: string, codes: number[]][] = [
  ['TyService.internal', [102, 12004, 50511, 50514, 50515, 50516]],
  ['TyService.clock', [50502]],
  ['TyService.noInternet', [50408, 50501, 50504, 50507, 50512]],
];

/** What the user hears of it: a key of the dictionary or the platform's own words, and the code for support. */
export function tyErrorText({ code = 0, message = '' }: TyError): [text: string, mark: string] {
  const mark = code ? `(ETX${code}WT)` : '';
  const [known] = reasons.find(([, codes]) => codes.includes(code)) ?? [];
  if (known) return [known, ` ${mark}`];
  const told = parseReason(message);
  if (told) return [told, ''];
  return [message || 'TyService.unknown', mark && ` - ${mark}`];
}

function parseReason(message: string): string | undefined {
  try {
    const [first] = JSON.parse(message) as { errorMsg?: string }[];
    return first?.errorMsg;
  } catch {
    return undefined;
  }
}
