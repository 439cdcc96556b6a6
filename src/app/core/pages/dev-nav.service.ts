/*
 * Carries the shown page's parameters over a browser reload through sessionStorage. They are
 * written as JSON when the page is hidden; the next instance reads them while it is constructed
 * and hands them out once, if the path still ends with that page's name. The page then gets a
 * parsed copy, not the original objects.
 */
import { ApplicationConfig, Service } from '@angular/core';
import { NavService } from './nav.service';
import { PageClass } from './page-paths';
import { ParamsOf } from './page-params-types';

const storageKey = 'page-record';
/** Fields that must not be stored unencrypted; pages work without them. */
const secretField = /pass(word)?$|secret|token|^(apikey|encryptKey|cs|device_pin|otp)$/i;
const withoutSecrets = (field: string, value: unknown) =>
  secretField.test(field) ? undefined : value;

/** For development: keeps the parameters of the shown page over the reloads after a change of code. */
@Service({ autoProvided: false })
class DevNavService extends NavService {
  private readonly takenParams = new Map<string, unknown>();
  private storedParams = sessionStorage.getItem(storageKey);

  constructor() {
    super();
    // The field initialiser has already read the item, so removing it here loses nothing.
    sessionStorage.removeItem(storageKey);
    addEventListener('pagehide', () => {
      const params = this.takenParams.get(this.shownPage());
      // Without the null, undefined would be stored as text that JSON.parse rejects.
      sessionStorage.setItem(storageKey, JSON.stringify(params ?? null, withoutSecrets));
    });
  }

  override takeParams<Page extends PageClass>(page: Page): ParamsOf<Page> | undefined {
    const params = super.takeParams(page) ?? this.restore(page);
    if (params) this.takenParams.set(page, params);
    return params;
  }

  private shownPage = () => location.pathname.split('/').at(-1)!;

  private restore<Page extends PageClass>(page: Page): ParamsOf<Page> | undefined {
    if (!this.storedParams || page !== this.shownPage()) return undefined;
    const params = JSON.parse(this.storedParams) as ParamsOf<Page> | null;
    // Cleared at the first use, so a later visit to the page does not get these parameters again.
    this.storedParams = null;
    return params ?? undefined;
  }
}

export const devConfig: ApplicationConfig = {
  providers: [{ provide: NavService, useClass: DevNavService }],
};
