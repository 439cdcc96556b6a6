import { inject } from '@angular/core';
import { LocalService } from '../../core/storage/local.service';
import { askText } from '../../ui/prompts/ask-text';
import { SetTopBox } from './set-top-box';

/** Whether it begins with a whole number other than 0. */
export const isChannelNumber = (text: string) => !!Number.parseInt(text, 10);

/**
 * Asks for the number of a channel that the provider's table does not have: the answer is what the
 * user typed, or undefined when he gave up. `ok` says what the number is for.
 */
export function channelNumberPrompt() {
  const ask = askText();
  const local = inject(LocalService);
  return async (box: SetTopBox, channel: string, confirmLabel: string, isPrefilled = true) => {
    const typed = await ask({
      head: 'common.sorry',
      text: 'EpgMainPage.channelNotPresent',
      placeholder: 'EpgMainPage.channelNumber',
      keyboard: 'numeric',
      ok: confirmLabel,
      value: isPrefilled ? local.getLocalChannelNumbers(box.providerId(), channel) : '',
    });
    return typed?.trim();
  };
}
