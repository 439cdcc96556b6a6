import { Service } from '@angular/core';
import { later } from '../later';
import { overlays } from './overlays';

interface Shown {
  owner: object | undefined;
  overlay: Promise<HTMLIonLoadingElement>;
}

/**
 * Shows the application's one loading overlay. Whoever asks while it is up gets the same one, and
 * only its owner closes it: a request does not take away the overlay that another one showed.
 */
@Service()
export class LoaderService {
  private readonly overlays = later(overlays.loading);
  private shown: Shown | undefined;

  showLoading(owner?: object): Promise<HTMLIonLoadingElement> {
    if (this.shown) return this.shown.overlay;
    const shown = { owner, overlay: this.present() };
    this.shown = shown;
    const forget = () => {
      if (this.shown === shown) this.shown = undefined;
    };
    // It also closes by itself: after its time, or by a tap.
    shown.overlay.then((overlay) => overlay.onDidDismiss()).then(forget, forget);
    return shown.overlay;
  }

  async dismiss(owner?: object): Promise<void> {
    const { shown } = this;
    if (!shown || shown.owner !== owner) return;
    this.shown = undefined;
    const overlay = await shown.overlay;
    await overlay.dismiss();
  }

  private async present() {
    const controller = await this.overlays();
    const overlay = await controller.create({
      backdropDismiss: true,
      duration: 40_000,
      // A dialog that closes while this one fades leaves the page hidden from screen readers.
      animated: false,
    });
    await overlay.present();
    return overlay;
  }
}
