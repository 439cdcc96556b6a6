import { inject } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import type { ModalOptions } from '@ionic/angular';

/** Opens modals, a double tap only one, and waits for what each hands back when it has closed. */
export function modalOpener() {
  const modals = inject(ModalController);
  let opening = false;
  return async <Result = void>(options: ModalOptions): Promise<Result | undefined> => {
    if (opening) return undefined;
    opening = true;
    const modal = await modals.create(options);
    await modal.present();
    opening = false;
    const { data } = await modal.onDidDismiss<Result>();
    return data;
  };
}
