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

/** Root component. Opens the sign-in or offline page when the session or the connection is lost. */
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
  /** Colour of rings and charts. */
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
    // First, so that no later failure leaves the user on the splash screen.
    this.lifecycle
      .showApplication()
      .catch((error: unknown) => console.info('The splash screen could not be hidden', error));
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
 * Resolves when the first page is painted, including cached data, which arrives a frame later.
 * Everything else waits for it: slow phones need their time for that page.
 */
const firstPagePainted = new Promise<void>((painted) =>
  document.addEventListener('ionViewDidEnter', () => afterFrame(() => afterFrame(painted)), {
    capture: true,
    once: true,
  }),
);

/** Resolves when the browser is idle, or after a second. */
const whenIdle = () =>
  new Promise<unknown>((resolve) => {
    if ('requestIdleCallback' in window) requestIdleCallback(resolve, { timeout: 1000 });
    else setTimeout(resolve, 300);
  });
