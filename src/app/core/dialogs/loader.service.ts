import { Service } from '@angular/core';
import { lazyInject } from '../lazy-inject';
import { overlayControllers } from './overlays';

const timeoutMs = 40_000;
/** From then on the user can tap the overlay away. */
const dismissableAfterMs = 1000;

/** Shows one loading overlay until all of its owners have dismissed it, or for at most 40 s. */
@Service()
export class LoaderService {
  private readonly overlays = lazyInject(overlayControllers.loading);
  private readonly owners = new Map<object | undefined, ReturnType<typeof setTimeout>>();
  private overlay: Promise<HTMLIonLoadingElement> | undefined;

  showLoading(owner?: object): Promise<HTMLIonLoadingElement> {
    clearTimeout(this.owners.get(owner));
    this.owners.set(
      owner,
      setTimeout(() => void this.dismiss(owner), timeoutMs),
    );
    return (this.overlay ??= this.present());
  }

  /** Shows the overlay until the promise has settled. */
  async during<Result>(work: Promise<Result>): Promise<Result> {
    void this.showLoading(work);
    return work.finally(() => void this.dismiss(work));
  }

  async dismiss(owner?: object): Promise<void> {
    clearTimeout(this.owners.get(owner));
    if (!this.owners.delete(owner) || this.owners.size) return;
    const { overlay } = this;
    this.overlay = undefined;
    await (await overlay)?.dismiss();
  }

  private async present() {
    // Blocks taps until the overlay is there.
    const shield = document.createElement('div');
    shield.style.cssText = 'position: fixed; inset: 0; z-index: 50000';
    document.body.append(shield);
    const overlay = await this.create().finally(() => shield.remove());
    const timer = setTimeout(() => (overlay.backdropDismiss = true), dismissableAfterMs);
    void overlay.onDidDismiss().then(({ role }) => {
      clearTimeout(timer);
      if (role === 'backdrop') this.reset();
    });
    return overlay;
  }

  private async create() {
    const controller = await this.overlays();
    const overlay = await controller.create({
      // An animation can make Ionic leave the page hidden from screen readers.
      animated: false,
    });
    await overlay.present();
    return overlay;
  }

  private reset() {
    for (const timer of this.owners.values()) clearTimeout(timer);
    this.owners.clear();
    this.overlay = undefined;
  }
}
