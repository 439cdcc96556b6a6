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

/** Returns a function that opens a modal and resolves to its result. A double tap opens only one. */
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

/** Returns a function that closes the modal of the calling component with a result. */
export function modalCloser() {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  return async (result?: unknown) => {
    await nativeElement.closest('ion-modal')?.dismiss(result);
  };
}

/**
 * Closes the modal of the calling component, and everything above it, as soon as `reason` returns a text,
 * which the user is shown.
 */
export function closeModalWhenGone(reason: () => string | undefined) {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const close = modalCloser();
  const say = inject(Say);
  effect(() => {
    const text = reason();
    if (!text) return;
    untracked(() => {
      dismissAbove(nativeElement);
      void close(0);
      say.gone(text);
    });
  });
}

/** Replaces what the back key and a tap outside the modal do. */
export function onModalBackKey(handler: () => unknown) {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  afterNextRender(() => {
    const modal = nativeElement.closest('ion-modal');
    if (!modal) return;
    modal.canDismiss = (_result?: unknown, role?: string) => {
      if (role === 'backdrop') handler();
      return Promise.resolve(role !== 'backdrop');
    };
  });
}

/** Sets the name of the calling component's modal for screen readers. */
export function setModalLabel(label: () => string) {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  // Ionic only accepts a label when the modal is created.
  afterRenderEffect(() => {
    const text = label();
    const modal = nativeElement.closest('ion-modal')?.shadowRoot;
    if (text) modal?.querySelector('[role=dialog]')?.setAttribute('aria-label', text);
  });
}
