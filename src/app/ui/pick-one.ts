import { inject } from '@angular/core';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';

export interface Choice<Value> {
  label: string;
  value: Value;
}

/** Texts are dictionary keys. */
interface Question<Value> {
  head: string;
  cancel?: string;
  ok: string;
  chosen?: Value | undefined;
}

/** Asks for one of several: the answer is the chosen value, or undefined when the user gave up. */
export function pickOne() {
  const alert = inject(AlertService);
  const say = inject(Say);
  return <Value>(
    { head, cancel = 'common.cancel', ok, chosen }: Question<Value>,
    choices: Choice<Value>[],
  ) =>
    new Promise<Value | undefined>((resolve) => {
      const inputs = choices.map(({ label, value }) => ({
        type: 'radio' as const,
        label,
        value,
        checked: value === chosen,
      }));
      void alert
        .showPrompt<Value>(
          say.text(head),
          '',
          inputs,
          say.text(cancel),
          () => resolve(undefined),
          say.text(ok),
          resolve,
        )
        // A tap outside closes the dialog without any button.
        .then((dialog) => dialog.onDidDismiss())
        .then(() => resolve(undefined));
    });
}
