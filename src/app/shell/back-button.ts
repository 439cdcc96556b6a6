import { inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { NavService } from '../core/pages/nav.service';
import { LocalService } from '../core/storage/local.service';
import { AppLifecycle } from '../platform/app-lifecycle/app-lifecycle';

/** Ionic closes these itself, but not while a toast is shown. */
const overlays = 'ion-alert, ion-action-sheet, ion-loading, ion-modal, ion-popover';

/** Handles Android's back button: closes the topmost overlay, else goes back, else leaves the application. */
export function handleBackButton() {
  const lifecycle = inject(AppLifecycle);
  const local = inject(LocalService);
  const navCtrl = inject(NavService);
  const { backButton } = inject(Platform);

  backButton.subscribeWithPriority(1000, (next) => {
    if (!local.getBackButtonOverride()) next();
  });
  // Before Ionic's own handler, which stops at the first page of a tab.
  backButton.subscribeWithPriority(1, async () => {
    const open = [...document.querySelectorAll<HTMLIonModalElement>(overlays)]
      .filter((overlay) => !overlay.classList.contains('overlay-hidden'))
      .at(-1);
    if (open) return void (open.backdropDismiss && open.dismiss(undefined, 'backdrop'));
    if (!(await navCtrl.pop())) await lifecycle.exit();
  });
}
