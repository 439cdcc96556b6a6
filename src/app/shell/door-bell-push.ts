/** Push message of the camera vendor; every field is optional. */
export interface DoorBellPush {
  pushRecordId?: string;
  /** JSON array of codes. */
  dpCode?: string;
  msgType?: string;
  openVideoAc?: number | string;
  devId?: string;
  title?: string;
  body?: string;
  link?: string;
  categoryCode?: string;
}

/** Open the video at once, show a message, or offer to open the video. */
export type PushReaction =
  { kind: 'video' } | { kind: 'notice' | 'offer'; head: string; text: string } | undefined;

/** Cameras send many messages at a time. */
const minOfferIntervalMs = 60_000;

export function chooseReaction(
  push: DoorBellPush,
  launched: boolean,
  sinceLastOfferMs: number,
): PushReaction {
  const [code] = parseCodes(push);
  const isRinging =
    push.msgType === 'doorbell' || code === 'doorbell_pic' || Number(push.openVideoAc) === 1;
  if (isRinging && push.devId) return launched ? { kind: 'video' } : createOffer(readText(push));
  if (isRinging) return undefined;
  if (code === 'movement_detect_pic' && launched) return createOffer(push);
  if (push.categoryCode !== 'sp') return undefined;
  if (push.title === 'Low Power')
    return { kind: 'notice', head: push.title, text: push.body ?? '' };
  return sinceLastOfferMs > minOfferIntervalMs ? createOffer(push) : undefined;
}

function parseCodes({ dpCode }: DoorBellPush): unknown[] {
  try {
    const codes: unknown = JSON.parse(dpCode ?? '[]');
    return Array.isArray(codes) ? codes : [];
  } catch {
    return [];
  }
}

const createOffer = ({ title, body }: Pick<DoorBellPush, 'title' | 'body'>): PushReaction =>
  title && body ? { kind: 'offer', head: title, text: body } : undefined;

/** Without title and body, the link contains them. */
function readText({ title, body, link }: DoorBellPush) {
  if ((title && body) || !link?.startsWith('tuya')) return { title, body } as DoorBellPush;
  const parts = new Map(
    link.split('&').map((part) => {
      const [name = '', ...value] = part.split('=');
      return [name, decodeOrKeep(value.join('='))];
    }),
  );
  return { title: parts.get('ct') ?? '', body: parts.get('cc') ?? '' };
}

function decodeOrKeep(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
