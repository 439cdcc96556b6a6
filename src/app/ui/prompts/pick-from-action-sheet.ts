import { inject } from '@angular/core';
import { overlayControllers } from '../../core/dialogs/overlays';
import { Say } from '../../core/dialogs/say.service';
import { lazyInject } from '../../core/lazy-inject';
import { Choice } from './pick-one';

/**
 * Offers choices in a sheet from below; undefined when the user gave up. Where nothing is at stake, a tap
 * beside it is way out enough.
 */
export function pickFromActionSheet({ cancel = true } = {}) {
  const say = inject(Say);
  const sheets = lazyInject(overlayControllers.actionSheet);
  let isOpen = false;
  return async <Value>(choices: (Choice<Value> & { icon?: string })[], header = '') => {
    // A double tap opens one sheet.
    if (isOpen) return undefined;
    isOpen = true;
    try {
      const controller = await sheets();
      const sheet = await controller.create({
        header,
        buttons: [
          ...choices.map(({ label, value, icon }) => ({
            text: label,
            data: value,
            ...(icon && { icon }),
          })),
          ...(cancel ? [{ text: say.translate('common.cancel'), role: 'cancel' }] : []),
        ],
      });
      await sheet.present();
      return (await sheet.onDidDismiss<Value | undefined>()).data;
    } finally {
      isOpen = false;
    }
  };
}
