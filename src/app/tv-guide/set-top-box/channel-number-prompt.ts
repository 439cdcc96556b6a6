import { inject } from '@angular/core';
import { LocalService } from '../../core/storage/local.service';
import { askText } from '../../ui/prompts/ask-text';
import { SetTopBox } from './set-top-box';

/** Whether the text starts with a number other than 0. */
export const isChannelNumber = (text: string) => !!Number.parseInt(text, 10);

/** Asks for a channel number that is missing in the provider's list; undefined if cancelled. */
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
