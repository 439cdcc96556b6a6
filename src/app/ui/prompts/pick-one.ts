import { inject } from '@angular/core';
import { PromptOptions, promptDialog } from '../../core/dialogs/prompt-dialog';
import { Say } from '../../core/dialogs/say.service';

export interface Choice<Value> {
  label: string;
  value: Value;
}

interface Question<Value> extends PromptOptions {
  chosen?: Value | undefined;
  /** Head and text of what is said to who agrees without a choice. */
  nothingChosenAlert?: [head: string, text: string];
  /** Asks again who agrees without a choice. */
  askAgain?: boolean;
}

/** Asks for one of several: the answer is the chosen value, or undefined when the user gave up. */
export function pickOne() {
  const prompt = promptDialog();
  const say = inject(Say);
  return async function pick<Value>(
    { chosen, nothingChosenAlert: missing, askAgain: insists, ...question }: Question<Value>,
    choices: Choice<Value>[],
  ): Promise<Value | undefined> {
    const inputs = choices.map(({ label, value }) => ({
      type: 'radio' as const,
      label,
      value,
      checked: chosen !== undefined && value === chosen,
    }));
    const answer = await prompt<Value | undefined>(question, inputs);
    const isWithout = answer && answer.values === undefined;
    if (isWithout && missing) say.alert(...missing);
    if (isWithout && insists) return pick({ askAgain: insists, ...question }, choices);
    return answer?.values;
  };
}
