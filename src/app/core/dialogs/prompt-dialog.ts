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
  /** Called for the cancel button, but not for a tap outside the dialog. */
  onCancel?: () => void;
}

/** Returns a function that shows a dialog with fields. It resolves to undefined when the user cancels. */
export function promptDialog() {
  const alert = inject(AlertService);
  const say = inject(Say);
  return <Values>(
    { head, text = '', cancel = 'common.cancel', ok, onCancel }: PromptOptions,
    inputs: AlertInput[],
  ) =>
    new Promise<{ values: Values } | undefined>((resolve) => {
      const cancelPrompt = () => resolve(undefined);
      void alert
        .showPrompt<Values>(
          say.translate(head),
          say.translate(text),
          inputs,
          say.translate(cancel),
          () => {
            onCancel?.();
            cancelPrompt();
          },
          say.translate(ok),
          (values) => resolve({ values }),
        )
        // A tap outside closes the dialog without calling a handler.
        .then((dialog) => dialog.onDidDismiss())
        .then(cancelPrompt);
    });
}
