import { Component, inject } from '@angular/core';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { ENVIRONMENT } from '../core/brand/environment';
import { EventsService } from '../core/events.service';
import { afterFrame } from '../core/pages/after-frame';
import { NavService } from '../core/pages/nav.service';
import { lazyInject } from '../core/lazy-inject';
import { CloudConnection } from '../core/rest/cloud-connection';
import { LocalService } from '../core/storage/local.service';
import { AppEvents } from '../core/app-events';
import { AppLifecycle } from '../platform/app-lifecycle/app-lifecycle';
import { handleBackButton } from './back-button';
import { restoreFocusOnPageChange, unhidePageAfterOverlays } from './screen-readers';
import { ShellModals } from './shell.modals';
import { normalizeTypedDigits } from './typed-digits';

/** Shows the pages, and what has to lie over them when the session or the cloud is lost. */
@Component({
  selector: 'app-root',
  imports: [IonApp, IonRouterOutlet],
  host: { '[style.--accent]': 'accent' },
  template: `
    <ion-app>
      <ion-router-outlet />
    </ion-app>
  `,
})
export class AppComponent {
  /** The colour of rings and charts. */
  protected readonly accent = inject(ENVIRONMENT).partner ? 'var(--orange)' : 'var(--gold)';
  private readonly cloud = inject(CloudConnection);
  private readonly events = inject(EventsService);
  private readonly lifecycle = inject(AppLifecycle);
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);
  private readonly modals = inject(ShellModals);
  private readonly background = lazyInject(() =>
    import('./background.service').then((file) => file.BackgroundService),
  );

  constructor() {
    unhidePageAfterOverlays(restoreFocusOnPageChange());
    this.cloud.start();
    this.local.setBackButtonOverride(false);
    this.local.setErrorReportOverride(false);
    handleBackButton();
    normalizeTypedDigits();
    this.events.subscribe('relogin', (succeeded) => {
      if (!succeeded) this.resetTo('LoginPage');
    });
    this.events.subscribe('wubo_internet', (status) => void this.onConnectionStatus(status));
    void this.startBackground();
  }

  private async startBackground() {
    await Promise.all([this.local.storeTokenInVar(), firstPagePainted]);
    // Before anything that may fail: nobody could get past the splash screen.
    this.lifecycle
      .showApplication()
      .catch((error: unknown) => console.info('The splash screen stays', error));
    await whenIdle();
    (await this.background()).start();
  }

  private async onConnectionStatus(status: AppEvents['wubo_internet'][0]) {
    if (status === 'go_offline') this.resetTo('TabsPage');
    if (status !== 'offline') return;
    await firstPagePainted;
    if (!this.cloud.online()) this.modals.openOffline();
  }

  private resetTo(page: 'LoginPage' | 'TabsPage') {
    this.modals.closeDialogs();
    void this.navCtrl.navigateRoot(page);
  }
}

/**
 * Resolves when it is painted, also with what the phone keeps for it, which comes a frame later. On a
 * slow phone nothing else may hold that up.
 */
const firstPagePainted = new Promise<void>((painted) =>
  document.addEventListener('ionViewDidEnter', () => afterFrame(() => afterFrame(painted)), {
    capture: true,
    once: true,
  }),
);

/** Resolves when the first screen has been finished, or does not come to rest. */
const whenIdle = () =>
  new Promise<unknown>((resolve) => {
    if ('requestIdleCallback' in window) requestIdleCallback(resolve, { timeout: 1000 });
    else setTimeout(resolve, 300);
  });
