/*
 * Queues toasts separately for the top and the bottom of the screen. The public methods give
 * `show` a text, a position and a duration; it hands back the toast that already has this text, or
 * waits for the position's turn and lets `present` open a new one.
 */
import { Service } from '@angular/core';
import type { ToastOptions } from '@ionic/angular';
import { lazyInject } from '../lazy-inject';
import { delay } from '../delay';
import { overlayControllers } from './overlays';

/**
 * Shows short messages, each only once at a time, and one after another. The methods return the toast,
 * so that it can be dismissed early.
 */
@Service()
export class ToastService {
  private readonly toasts = lazyInject(overlayControllers.toast);
  private readonly shown = new Map<string, Promise<HTMLIonToastElement>>();

  topToast_Long = (text: string) => this.show(text, { position: 'top', duration: 2500 });
  topToast_Short = (text: string) => this.show(text, { position: 'top', duration: 1500 });
  bottomToast_Long = (text: string) => this.show(text, { position: 'bottom', duration: 2500 });
  bottomToast_Short = (text: string) =>
    this.show(text, {
      position: 'bottom',
      duration: 1500,
      cssClass: 'toastClass',
      animated: false,
    });

  /** By position: resolves when the last message there has disappeared. */
  private readonly ended = new Map<string, Promise<unknown>>();

  private show(message: string, options: ToastOptions & { position: string; duration: number }) {
    // The text alone is the key, so a message waiting or visible at the bottom also answers a
    // request for the top.
    const shownToast = this.shown.get(message);
    if (shownToast) return shownToast;
    const { position, duration } = options;
    const earlier = this.ended.get(position);
    const toast = Promise.resolve(earlier).then(() => this.present(message, options));
    this.shown.set(message, toast);
    const remove = () => this.shown.delete(message);
    // A toast that failed to open is forgotten too, so its text can be tried again.
    const ended = toast.then((shown) => shown.onDidDismiss().then(remove), remove);
    // The next message waits for the dismissal, but no longer than `duration` after opening. A
    // failure counts as disappeared; otherwise its rejection would pass on to every later message
    // at this position.
    const disappeared = toast.then(
      () => Promise.race([ended, delay(duration)]),
      () => undefined,
    );
    this.ended.set(position, disappeared);
    return toast;
  }

  private async present(message: string, options: ToastOptions) {
    const tabBar = document.querySelector<HTMLElement>('ion-tab-bar');
    // A hidden tab bar has no height and is not used as an anchor.
    if (options.position === 'bottom' && tabBar?.offsetHeight) options.positionAnchor = tabBar;
    const toast = await (await this.toasts()).create({ message, ...options });
    await toast.present();
    return toast;
  }
}
