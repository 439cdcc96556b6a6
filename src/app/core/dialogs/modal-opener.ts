import {
  afterNextRender,
  afterRenderEffect,
  effect,
  ElementRef,
  inject,
  untracked,
} from '@angular/core';
import type { ModalOptions } from '@ionic/angular';
import { lazyInject } from '../lazy-inject';
import { overlayControllers, dismissAbove } from './overlays';
import { Say } from './say.service';

/** Opens modals, a double tap only one, and waits for what each hands back when it has closed. */
export function modalOpener() {
  const modals = lazyInject(overlayControllers.modal);
  const opening = new Set<unknown>();
  return async <Result = void>(options: ModalOptions): Promise<Result | undefined> => {
    const { component } = options;
    if (opening.has(component)) return undefined;
    opening.add(component);
    const open = async () => {
      const modal = await (await modals()).create(options);
      await modal.present();
      return modal;
    };
    const modal = await open().finally(() => opening.delete(component));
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

/**
 * Closes the modal in which the calling component stands, with all that lies over it, when what it shows
 * is no more: `why` answers nothing before, then the line that is said.
 */
export function closeModalWhenGone(why: () => string | undefined) {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const close = modalCloser();
  const say = inject(Say);
  effect(() => {
    const text = why();
    if (!text) return;
    untracked(() => {
      dismissAbove(nativeElement);
      void close(0);
      say.gone(text);
    });
  });
}

/** The phone's back key, and a tap beside the modal, do this in place of closing it. */
export function onModalBackKey(leave: () => unknown) {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  afterNextRender(() => {
    const modal = nativeElement.closest('ion-modal');
    if (!modal) return;
    modal.canDismiss = (_result?: unknown, role?: string) => {
      if (role === 'backdrop') leave();
      return Promise.resolve(role !== 'backdrop');
    };
  });
}

/** What screen readers call the modal in which the calling component stands, if it stands in one. */
export function setModalLabel(name: () => string) {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  // Ionic takes a name only before the modal is made.
  afterRenderEffect(() => {
    const text = name();
    const modal = nativeElement.closest('ion-modal')?.shadowRoot;
    if (text) modal?.querySelector('[role=dialog]')?.setAttribute('aria-label', text);
  });
}
