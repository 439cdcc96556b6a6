/** A push of the camera platform. What it carries comes as texts or numbers, each part optional. */
export interface DoorBellPush {
  pushRecordId?: string;
  /** JSON text of a list of codes. */
  dpCode?: string;
  msgType?: string;
  openVideoAc?: number | string;
  devId?: string;
  title?: string;
  body?: string;
  link?: string;
  categoryCode?: string;
}

/** What the user gets to see of a push: the picture at once, a notice, or an offer to see the picture. */
export type Reaction =
  { kind: 'video' } | { kind: 'notice' | 'offer'; head: string; text: string } | undefined;

/** A camera sends its notices in swarms; one a minute is offered. */
const quietMs = 60_000;

export function reactionTo(
  push: DoorBellPush,
  launched: boolean,
  sinceLastOfferMs: number,
): Reaction {
  const [code] = codesOf(push);
  const rings =
    push.msgType === 'doorbell' || code === 'doorbell_pic' || Number(push.openVideoAc) === 1;
  if (rings && push.devId) return launched ? { kind: 'video' } : offer(wordsOf(push));
  if (rings) return undefined;
  if (code === 'movement_detect_pic' && launched) return offer(push);
  if (push.categoryCode !== 'sp') return undefined;
  if (push.title === 'Low Power')
    return { kind: 'notice', head: push.title, text: push.body ?? '' };
  return sinceLastOfferMs > quietMs ? offer(push) : undefined;
}

function codesOf({ dpCode }: DoorBellPush): unknown[] {
  try {
    const codes: unknown = JSON.parse(dpCode ?? '[]');
    return Array.isArray(codes) ? codes : [];
  } catch {
    return [];
  }
}

const offer = ({ title, body }: Pick<DoorBellPush, 'title' | 'body'>): Reaction =>
  title && body ? { kind: 'offer', head: title, text: body } : undefined;

/** A push without title and body has them in its link. */
function wordsOf({ title, body, link }: DoorBellPush) {
  if ((title && body) || !link?.startsWith('tuya')) return { title, body } as DoorBellPush;
  const parts = new Map(
    link.split('&').map((part) => {
      const [name = '', ...value] = part.split('=');
      return [name, decoded(value.join('='))];
    }),
  );
  return { title: parts.get('ct') ?? '', body: parts.get('cc') ?? '' };
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
