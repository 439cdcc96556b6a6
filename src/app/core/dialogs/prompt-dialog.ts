import { inject } from '@angular/core';
import type { AlertInput } from '@ionic/angular';
import { AlertService } from './alert.service';
import { Say } from './say.service';

/** Texts are dictionary keys. */
export interface PromptOptions {
  head: string;
  text?: string;
  cancel?: string;
  ok: string;
  /** Follows the cancel button alone, not a tap beside the dialog. */
  onCancel?: () => void;
}

/** Asks by a dialog with fields: the answer is what was entered, or undefined when the user gave up. */
export function promptDialog() {
  const alert = inject(AlertService);
  const say = inject(Say);
  return <Values>(
    { head, text = '', cancel = 'common.cancel', ok, onCancel }: PromptOptions,
    inputs: AlertInput[],
  ) =>
    new Promise<{ values: Values } | undefined>((resolve) => {
      const giveUp = () => resolve(undefined);
      void alert
        .showPrompt<Values>(
          say.translate(head),
          say.translate(text),
          inputs,
          say.translate(cancel),
          () => {
            onCancel?.();
            giveUp();
          },
          say.translate(ok),
          (values) => resolve({ values }),
        )
        // A tap outside closes the dialog without any button.
        .then((dialog) => dialog.onDidDismiss())
        .then(giveUp);
    });
}
