import { splitMarkedText } from '../language/text-pieces';
import { HttpErrorObject } from '../model/http-error';
import { failureText } from './failure-text';
import { findMinsInterval } from './time';

/** Returns the text of a dictionary key, with its placeholders. */
type Translate = (key: string) => string;

/** A part of a sentence. Words to highlight are objects, with the state that they express. */
export type Phrase = string | { word: string; state?: 'on' | 'off' };

/** A dictionary key with the values of its placeholders. */
export interface SentenceText {
  key: string;
  values?: Readonly<Record<string, string | number | undefined>>;
  /** The state that the highlighted words express. */
  state?: 'on' | 'off';
}

/** Translates a text and splits it at its <b> tags. Values are inserted as plain text. */
export function toPhrases(
  { key, values = {}, state }: SentenceText,
  translate: Translate,
): Phrase[] {
  const fill = (text: string) =>
    text.replace(/{{\s*(\w+)\s*}}/g, (_, name: string) => String(values[name] ?? ''));
  return splitMarkedText(translate(key)).map(({ text, tag }) =>
    tag ? { word: fill(text), ...(state && { state }) } : fill(text),
  );
}

export const toPlainText = (text: SentenceText, translate: Translate) =>
  toPhrases(text, translate)
    .map((phrase) => (typeof phrase === 'string' ? phrase : phrase.word))
    .join('');

/** An automation's action, as prepared by the workflow screens. */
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

/** Dictionary keys without and with the name of the room. */
const actionTextKeys = {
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
 * Describes an action. Undefined if the action is incomplete, an empty key if its type is unknown.
 * Sets a missing speed or temperature in the action itself.
 */
export function describeAction(
  action: ShownAction,
  useSwAction?: boolean,
): SentenceText | undefined {
  if (action.type === 'regulate' && !action.sw_dimm && action.switch_value !== 0) {
    action.sw_dimm = action.switch_value || 1;
  }
  if (action.type === 'ir' && action.ir_action === 'temp') action.ir_action_value ||= 22;
  const room = action.room?.room_name;
  const name = action.app?.name;
  const text = (
    what: keyof typeof actionTextKeys,
    values?: SentenceText['values'],
  ): SentenceText => ({
    key: actionTextKeys[what][room ? 1 : 0],
    values: { name, room, ...values },
  });
  switch (action.type) {
    case 'scene':
      return { key: 'ActionSentence.scene', values: { scene: action.scene?.sceneName } };
    case 'switch':
      return (useSwAction ? action.sw_action : action.switch_value)
        ? { ...text('turnOn'), state: 'on' }
        : { ...text('turnOff'), state: 'off' };
    case 'regulate':
      return text('speed', { speed: Number(action.sw_dimm || 0) });
    case 'ir':
      if (action.ir_action === 'temp')
        return text('temperature', { degrees: action.ir_action_value });
      if (action.ir_action === 'POWER ON') return { ...text('powerOn'), state: 'on' };
      if (action.ir_action === 'POWER OFF') return { ...text('powerOff'), state: 'off' };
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

const escapeHtml = (text: string) =>
  text.replace(/[&<>]/g, (letter) => `&#${letter.charCodeAt(0)};`);

/** Describes an action as HTML. `clear` tells whether it is complete. */
export function constructActionString<Action extends ShownAction>(
  action: Action,
  translate: Translate,
  useSwAction?: boolean,
): { action_str: string; clear: boolean; action: Action } {
  const text = describeAction(action, useSwAction);
  const markup = toPhrases(text ?? { key: '' }, translate).map((phrase) =>
    typeof phrase === 'string'
      ? escapeHtml(phrase)
      : `<span class="txt-orange">${escapeHtml(phrase.word)}</span>`,
  );
  return { action_str: markup.join(''), clear: text !== undefined, action };
}

/** Describes the last report of a motion sensor. */
export function motionToast(state: string, since: number | Date | undefined, translate: Translate) {
  if (state === 'unreachable') return translate('MotionSentence.unreachable');
  if (!since) return '';
  const minutes = Math.max(0, Math.ceil(findMinsInterval(since, Date.now())));
  const textFor = (now: string, before: string) =>
    toPlainText({ key: minutes ? before : now, values: { minutes } }, translate);
  if (state === 'detected') return textFor('MotionSentence.detectedNow', 'MotionSentence.detected');
  if (state !== 'not_detected') return '';
  return textFor('MotionSentence.quietNow', 'MotionSentence.quiet');
}

/** Dictionary keys of the texts with example brands, by type of appliance. */
export const brandExamples: Readonly<Record<string, string | undefined>> = {
  TV: 'BrandsPage.likeTelevisions',
  Projector: 'BrandsPage.likeTelevisions',
  'Set Top Box': 'BrandsPage.likeProviders',
  'Air Conditioner': 'BrandsPage.likeAirConditioners',
};

/** Heading and text of the message for a failed request. */
export function errMessageHelper(error: HttpErrorObject | undefined, translate: Translate) {
  const { heading, text } = failureText(error ?? { status: 0 });
  return { head: translate(heading), msg: translate(text) };
}
