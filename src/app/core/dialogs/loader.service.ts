import { Service } from '@angular/core';
import { lazyInject } from '../lazy-inject';
import { overlayControllers } from './overlays';

const timeoutMs = 40_000;
/** Who still taps after that no longer wants to wait. */
const dismissableAfterMs = 1000;

/**
 * Shows the application's one loading overlay as long as anyone needs it, but for nobody longer than
 * 40 s. It lets no hasty tap through; later, a tap takes it away.
 */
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

  /** Shows the overlay until the work has ended. */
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
    // A double tap is quicker than the overlay.
    const shield = document.createElement('div');
    shield.style.cssText = 'position: fixed; inset: 0; z-index: 50000';
    document.body.append(shield);
    const overlay = await this.create().finally(() => shield.remove());
    const patience = setTimeout(() => (overlay.backdropDismiss = true), dismissableAfterMs);
    void overlay.onDidDismiss().then(({ role }) => {
      clearTimeout(patience);
      if (role === 'backdrop') this.reset();
    });
    return overlay;
  }

  private async create() {
    const controller = await this.overlays();
    const overlay = await controller.create({
      // A dialog that closes while this one fades leaves the page hidden from screen readers.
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
