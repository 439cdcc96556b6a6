import { HttpErrorObject } from '../model/http-error';
import { failureText } from './failure-text';
import { findMinsInterval } from './time';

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

const escaped = (text: unknown) =>
  String(text ?? '').replace(/[&<>]/g, (letter) => `&#${letter.charCodeAt(0)};`);

/** A piece of a sentence: plain, or a word that stands out, maybe for something that is then on or off. */
export type Phrase = string | { word: string; as?: 'on' | 'off' };

const lit = (word: unknown): Phrase => ({ word: String(word ?? '') });
const power = (on: unknown, word = on ? 'ON' : 'OFF'): Phrase => ({ word, as: on ? 'on' : 'off' });

/**
 * The sentence that shows an action; undefined when the action is not complete. A missing speed or
 * temperature is filled into the action itself.
 */
export function actionPhrases(action: ShownAction, useSwAction?: boolean): Phrase[] | undefined {
  if (action.type === 'regulate' && !action.sw_dimm && action.switch_value !== 0) {
    action.sw_dimm = action.switch_value || 1;
  }
  if (action.type === 'ir' && action.ir_action === 'temp') action.ir_action_value ||= 22;
  return sentenceOf(action, useSwAction);
}

/** The same sentence as markup, and whether the action is complete. */
export function constructActionString<Action extends ShownAction>(
  action: Action,
  useSwAction?: boolean,
): { action_str: string; clear: boolean; action: Action } {
  const phrases = actionPhrases(action, useSwAction);
  const markup = phrases?.map((phrase) =>
    typeof phrase === 'string'
      ? escaped(phrase)
      : `<span class="txt-orange">${escaped(phrase.word)}</span>`,
  );
  return { action_str: markup?.join('') ?? '', clear: phrases !== undefined, action };
}

function sentenceOf(action: ShownAction, useSwAction?: boolean): Phrase[] | undefined {
  const room = action.room?.room_name ? ` in ${action.room.room_name}` : '';
  const target = (action.app?.name ?? '') + room;
  switch (action.type) {
    case 'scene':
      return ['Play the scene ', lit(action.scene?.sceneName)];
    case 'switch':
      return ['Turn ', power(useSwAction ? action.sw_action : action.switch_value), ` ${target}`];
    case 'regulate':
      return ['Set speed to ', lit(action.sw_dimm || 0), ` on ${target}`];
    case 'ir': {
      const { ir_action = '' } = action;
      if (ir_action === 'temp') {
        return ['Set Temperature to ', lit(action.ir_action_value), ` on ${target}`];
      }
      return /^POWER (ON|OFF)$/.test(ir_action)
        ? [power(ir_action === 'POWER ON', ir_action), ` ${target}`]
        : undefined;
    }
    case 'curtain':
    case 'curtainAction': {
      const curtain = action.curtain?.device_name?.toLowerCase() ?? 'curtain';
      const way = action.curtain_action === 'cart_up' ? ' OPEN ' : ' CLOSE ';
      return [lit(way), ` ${curtain}${room}`];
    }
    case 'notification':
      return ['Get a ', lit(' Notification '), ` saying, "${action.notification_heading ?? ''}"`];
    default:
      return [];
  }
}

/** What a motion sensor last said. */
export function motionToast(state: string, since?: number | Date): string {
  if (state === 'unreachable') return 'motion sensor is unreachable';
  if (!since) return '';
  const minutes = Math.max(0, Math.ceil(findMinsInterval(since, Date.now())));
  if (state === 'detected') {
    return minutes ? `Motion detected ${minutes} mins ago` : 'Motion detected just now';
  }
  if (state !== 'not_detected') return '';
  return minutes ? `No motion detected since ${minutes} mins` : 'No motion detected now';
}

/** Heading and text of the alert for a failed request. */
export function errMessageHelper(error?: HttpErrorObject): { head: string; msg: string } {
  const { heading, text } = failureText(error ?? { status: 0 });
  return { head: heading, msg: text };
}
