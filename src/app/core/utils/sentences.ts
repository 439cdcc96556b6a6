import { piecesOf } from '../language/text-pieces';
import { HttpErrorObject } from '../model/http-error';
import { failureText } from './failure-text';
import { findMinsInterval } from './time';

/** The dictionary's text of a key, its places still open. */
type Dictionary = (key: string) => string;

/** A piece of a sentence: plain, or a word that stands out, maybe for something that is then on or off. */
export type Phrase = string | { word: string; as?: 'on' | 'off' };

/** A text of the dictionary, with what fills its places. */
export interface SentenceText {
  key: string;
  values?: Readonly<Record<string, string | number | undefined>>;
  /** What its marked words stand for. */
  as?: 'on' | 'off';
}

/** What stands between <b> and </b> in the text stands out. What fills its places is shown as it is. */
export function phrasesOf({ key, values = {}, as }: SentenceText, say: Dictionary): Phrase[] {
  const fill = (text: string) =>
    text.replace(/{{\s*(\w+)\s*}}/g, (_, name: string) => String(values[name] ?? ''));
  return piecesOf(say(key)).map(({ text, mark }) =>
    mark ? { word: fill(text), ...(as && { as }) } : fill(text),
  );
}

export const plainText = (text: SentenceText, say: Dictionary) =>
  phrasesOf(text, say)
    .map((phrase) => (typeof phrase === 'string' ? phrase : phrase.word))
    .join('');

/** An automation's action as the workflow screens prepare it for display. */
export interface ShownAction {
  type: string;
  room?: { room_name?: string };
  scene?: { sceneName?: string };
  /** The switch or appliance. */
  app?: { name?: string };
  switch_value?: number | boolean;
  sw_action?: number | boolean;
  sw_dimm?: number | string | boolean;
  ir_action?: string;
  ir_action_value?: number | string;
  curtain_action?: string;
  curtain?: { device_name?: string };
  notification_heading?: string;
}

/** The key of each sentence, and of the one that names the room, too. */
const texts = {
  turnOn: ['ActionSentence.turnOn', 'ActionSentence.turnOnIn'],
  turnOff: ['ActionSentence.turnOff', 'ActionSentence.turnOffIn'],
  speed: ['ActionSentence.speed', 'ActionSentence.speedIn'],
  temperature: ['ActionSentence.temperature', 'ActionSentence.temperatureIn'],
  powerOn: ['ActionSentence.powerOn', 'ActionSentence.powerOnIn'],
  powerOff: ['ActionSentence.powerOff', 'ActionSentence.powerOffIn'],
  open: ['ActionSentence.open', 'ActionSentence.openIn'],
  close: ['ActionSentence.close', 'ActionSentence.closeIn'],
  openUnnamed: ['ActionSentence.openUnnamed', 'ActionSentence.openUnnamedIn'],
  closeUnnamed: ['ActionSentence.closeUnnamed', 'ActionSentence.closeUnnamedIn'],
} as const;

/**
 * The sentence that shows an action, empty for an unknown kind; undefined when the action is not
 * complete. A missing speed or temperature is filled into the action itself.
 */
export function actionText(action: ShownAction, useSwAction?: boolean): SentenceText | undefined {
  if (action.type === 'regulate' && !action.sw_dimm && action.switch_value !== 0) {
    action.sw_dimm = action.switch_value || 1;
  }
  if (action.type === 'ir' && action.ir_action === 'temp') action.ir_action_value ||= 22;
  const room = action.room?.room_name;
  const name = action.app?.name;
  const text = (what: keyof typeof texts, values?: SentenceText['values']): SentenceText => ({
    key: texts[what][room ? 1 : 0],
    values: { name, room, ...values },
  });
  switch (action.type) {
    case 'scene':
      return { key: 'ActionSentence.scene', values: { scene: action.scene?.sceneName } };
    case 'switch':
      return (useSwAction ? action.sw_action : action.switch_value)
        ? { ...text('turnOn'), as: 'on' }
        : { ...text('turnOff'), as: 'off' };
    case 'regulate':
      return text('speed', { speed: Number(action.sw_dimm || 0) });
    case 'ir':
      if (action.ir_action === 'temp')
        return text('temperature', { degrees: action.ir_action_value });
      if (action.ir_action === 'POWER ON') return { ...text('powerOn'), as: 'on' };
      if (action.ir_action === 'POWER OFF') return { ...text('powerOff'), as: 'off' };
      return undefined;
    case 'curtain':
    case 'curtainAction': {
      const curtain = action.curtain?.device_name?.toLowerCase();
      const way = action.curtain_action === 'cart_up' ? 'open' : 'close';
      return curtain === undefined ? text(`${way}Unnamed`) : text(way, { name: curtain });
    }
    case 'notification': {
      const heading = action.notification_heading;
      return { key: 'ActionSentence.notification', values: { heading } };
    }
    default:
      return { key: '' };
  }
}

const escaped = (text: string) => text.replace(/[&<>]/g, (letter) => `&#${letter.charCodeAt(0)};`);

/** The same sentence as markup, and whether the action is complete. */
export function constructActionString<Action extends ShownAction>(
  action: Action,
  say: Dictionary,
  useSwAction?: boolean,
): { action_str: string; clear: boolean; action: Action } {
  const text = actionText(action, useSwAction);
  const markup = phrasesOf(text ?? { key: '' }, say).map((phrase) =>
    typeof phrase === 'string'
      ? escaped(phrase)
      : `<span class="txt-orange">${escaped(phrase.word)}</span>`,
  );
  return { action_str: markup.join(''), clear: text !== undefined, action };
}

/** What a motion sensor last said. */
export function motionToast(state: string, since: number | Date | undefined, say: Dictionary) {
  if (state === 'unreachable') return say('MotionSentence.unreachable');
  if (!since) return '';
  const minutes = Math.max(0, Math.ceil(findMinsInterval(since, Date.now())));
  const told = (now: string, before: string) =>
    plainText({ key: minutes ? before : now, values: { minutes } }, say);
  if (state === 'detected') return told('MotionSentence.detectedNow', 'MotionSentence.detected');
  if (state !== 'not_detected') return '';
  return told('MotionSentence.quietNow', 'MotionSentence.quiet');
}

/** By the type of the appliance, the text that names some brands. */
export const brandExamples: Readonly<Record<string, string | undefined>> = {
  TV: 'BrandsPage.likeTelevisions',
  Projector: 'BrandsPage.likeTelevisions',
  'Set Top Box': 'BrandsPage.likeProviders',
  'Air Conditioner': 'BrandsPage.likeAirConditioners',
};

/** Heading and text of the alert for a failed request. */
export function errMessageHelper(error: HttpErrorObject | undefined, say: Dictionary) {
  const { heading, text } = failureText(error ?? { status: 0 });
  return { head: say(heading), msg: say(text) };
}
