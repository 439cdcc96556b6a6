import { ElementRef, inject } from '@angular/core';
import type { ModalOptions } from '@ionic/angular';
import { later } from '../later';
import { overlays } from './overlays';

/** Opens modals, a double tap only one, and waits for what each hands back when it has closed. */
export function modalOpener() {
  const modals = later(overlays.modal);
  let opening = false;
  return async <Result = void>(options: ModalOptions): Promise<Result | undefined> => {
    if (opening) return undefined;
    opening = true;
    const open = async () => {
      const modal = await (await modals()).create(options);
      await modal.present();
      return modal;
    };
    const modal = await open().finally(() => (opening = false));
    const { data } = await modal.onDidDismiss<Result>();
    return data;
  };
}

/** Closes the modal in which the calling component stands, and hands back a result. */
export function modalCloser() {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  return async (result?: unknown) => {
    await nativeElement.closest('ion-modal')?.dismiss(result);
  };
}
