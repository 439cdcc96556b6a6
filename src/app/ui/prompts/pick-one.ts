import { inject } from '@angular/core';
import { PromptOptions, promptDialog } from '../../core/dialogs/prompt-dialog';
import { Say } from '../../core/dialogs/say.service';

export interface Choice<Value> {
  label: string;
  value: Value;
}

interface Question<Value> extends PromptOptions {
  chosen?: Value | undefined;
  /** Shown when the user confirms without a choice. */
  nothingChosenAlert?: [head: string, text: string];
  /** Asks again when the user confirms without a choice. */
  askAgain?: boolean;
}

/** Asks for one of several choices. Resolves to undefined when the user cancels. */
export function pickOne() {
  const prompt = promptDialog();
  const say = inject(Say);
  return async function pick<Value>(
    { chosen, nothingChosenAlert, askAgain, ...question }: Question<Value>,
    choices: Choice<Value>[],
  ): Promise<Value | undefined> {
    const inputs = choices.map(({ label, value }) => ({
      type: 'radio' as const,
      label,
      value,
      checked: chosen !== undefined && value === chosen,
    }));
    const answer = await prompt<Value | undefined>(question, inputs);
    const hasNoChoice = answer && answer.values === undefined;
    if (hasNoChoice && nothingChosenAlert) say.alert(...nothingChosenAlert);
    if (hasNoChoice && askAgain) return pick({ askAgain, ...question }, choices);
    return answer?.values;
  };
}
