import { inject } from '@angular/core';
import { PromptOptions, promptDialog } from '../../core/dialogs/prompt-dialog';
import { Say } from '../../core/dialogs/say.service';

interface Question extends PromptOptions {
  placeholder: string;
  /** Selects the keyboard; any text can be entered. */
  keyboard?: 'numeric' | 'email';
  /** Initial text. */
  value?: string | undefined;
}

/** Asks for a line of text. Resolves to undefined when the user cancels. */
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
