import { inject } from '@angular/core';
import { PromptOptions, promptDialog } from '../../core/dialogs/prompt-dialog';
import { Say } from '../../core/dialogs/say.service';

interface Question extends PromptOptions {
  placeholder: string;
  /** Offers digits first; any text can be entered all the same. */
  keyboard?: 'numeric' | 'email';
  /** What stands in the field at first. */
  value?: string | undefined;
}

/** Asks for a line of text: the answer is what was typed, or undefined when the user gave up. */
export function askText() {
  const prompt = promptDialog();
  const say = inject(Say);
  return async ({
    placeholder,
    keyboard,
    value = '',
    ...question
  }: Question): Promise<string | undefined> => {
    const hint = say.translate(placeholder);
    const attributes = { 'aria-label': hint, ...(keyboard && { inputmode: keyboard }) };
    const field = { name: 'text', placeholder: hint, attributes, value };
    const answer = await prompt<{ text: string }>(question, [field]);
    return answer?.values.text;
  };
}
