/*
 * Starts analytics, describes the user and the build, then reports the current page and each
 * completed navigation. The setup calls run one after another, so page views follow the
 * dimensions. If one of them fails, init logs the error and does not subscribe to the router.
 */
import { inject, Service } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { AppVersions, PartnerAppVersions } from '../core/brand/app-versions';
import { brandNames, ENVIRONMENT } from '../core/brand/environment';
import { LocalService } from '../core/storage/local.service';
import { Analytics } from '../platform/analytics/analytics';
import { Phone } from '../platform/phone/phone';

const DIMENSIONS = { PARTNER_APP_NAME: 1, PARTNER_APP_VERSION: 3, PLATFORM: 4 };

/** Reports the build in use and each visited page. */
@Service()
export class AnalyticsService {
  private readonly analytics = inject(Analytics);
  private readonly appName = brandNames().app;
  private readonly environment = inject(ENVIRONMENT);
  private readonly local = inject(LocalService);
  private readonly phone = inject(Phone);
  private readonly router = inject(Router);

  async init(): Promise<void> {
    const { analytics } = this;
    // Everything but iOS counts as Android, the browser included, because both version tables are
    // read by these two names.
    const platform = this.phone.kind === 'ios' ? 'iOS' : 'Android';
    const { version, build } = PartnerAppVersions[platform];
    try {
      await analytics.start(this.environment.analytics_id);
      const { _id: user } = this.local.getUser();
      if (user) await analytics.setUser(user);
      await analytics.setAppVersion(AppVersions[platform].version);
      await analytics.addDimension(DIMENSIONS.PARTNER_APP_NAME, this.appName);
      // Version 1.2 with build 34 becomes '1.2 (34)'.
      await analytics.addDimension(DIMENSIONS.PARTNER_APP_VERSION, `${version} (${build})`);
      await analytics.addDimension(DIMENSIONS.PLATFORM, platform);
      // The first page was opened before this subscription.
      if (this.router.navigated) this.trackViewNow(this.router.url);
      this.router.events.subscribe((event) => {
        // Reports the page reached after redirects, not the address first asked for.
        if (event instanceof NavigationEnd) this.trackViewNow(event.urlAfterRedirects);
      });
    } catch (error) {
      console.info('Analytics could not be started', error);
    }
  }

  /**
   * Handles its own failure, since no caller waits for it and one lost view must not affect the
   * next.
   */
  private trackViewNow(url: string) {
    this.analytics
      .trackView(url)
      .catch((error: unknown) => console.info('A page view was not reported', error));
  }
}
