import { PromptOptions, promptDialog } from '../../core/dialogs/prompt-dialog';
import { Choice } from './pick-one';

interface Question<Value> extends PromptOptions {
  chosen: readonly Value[];
}

/** Asks for any number of several choices. Resolves to undefined when the user cancels. */
export function pickSome() {
  const prompt = promptDialog();
  return async <Value>(
    { chosen, ...question }: Question<Value>,
    choices: Choice<Value>[],
  ): Promise<Value[] | undefined> => {
    const inputs = choices.map(({ label, value }) => ({
      type: 'checkbox' as const,
      label,
      value,
      checked: chosen.includes(value),
    }));
    return (await prompt<Value[]>(question, inputs))?.values;
  };
}
