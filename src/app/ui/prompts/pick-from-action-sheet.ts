import { inject } from '@angular/core';
import { overlayControllers } from '../../core/dialogs/overlays';
import { Say } from '../../core/dialogs/say.service';
import { lazyInject } from '../../core/lazy-inject';
import { Choice } from './pick-one';

/**
 * Offers choices in an action sheet; resolves to undefined when dismissed. Without `cancel` the
 * user dismisses it by a tap beside it.
 */
export function pickFromActionSheet({ cancel = true } = {}) {
  const say = inject(Say);
  const sheets = lazyInject(overlayControllers.actionSheet);
  let isOpen = false;
  return async <Value>(choices: (Choice<Value> & { icon?: string })[], header = '') => {
    // Ignores a double tap.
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
