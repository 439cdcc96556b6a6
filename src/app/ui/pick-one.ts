import { inject } from '@angular/core';
import { AlertService } from '../core/dialogs/alert.service';

export interface Choice<Value> {
  label: string;
  value: Value;
}

/** Asks for one of several: the answer is the chosen value, or undefined when the user gave up. */
export function pickOne() {
  const alert = inject(AlertService);
  return <Value>(
    question: { head: string; cancel: string; ok: string; chosen?: Value | undefined },
    choices: Choice<Value>[],
  ) =>
    new Promise<Value | undefined>((resolve) => {
      const inputs = choices.map(({ label, value }) => ({
        type: 'radio' as const,
        label,
        value,
        checked: value === question.chosen,
      }));
      void alert
        .showPrompt<Value>(
          question.head,
          '',
          inputs,
          question.cancel,
          () => resolve(undefined),
          question.ok,
          resolve,
        )
        // A tap outside closes the dialog without any button.
        .then((dialog) => dialog.onDidDismiss())
        .then(() => resolve(undefined));
    });
}
