import { ApplicationConfig, Service } from '@angular/core';
import { NavService } from './nav.service';
import { PageClass } from './page-paths';
import { ParamsOf } from './page-params-types';

const storageKey = 'page-record';
/** Fields that the browser must not keep in the clear; the page finds its record without them. */
const secretField = /pass(word)?$|secret|token|^(apikey|encryptKey|cs|device_pin|otp)$/i;
const withoutSecrets = (field: string, value: unknown) =>
  secretField.test(field) ? undefined : value;

/** While the application is developed, the page that a change of code reloads finds its record again. */
@Service({ autoProvided: false })
class DevNavService extends NavService {
  private readonly takenParams = new Map<string, unknown>();
  private storedParams = sessionStorage.getItem(storageKey);

  constructor() {
    super();
    // What cannot be kept must not leave the one before in its place.
    sessionStorage.removeItem(storageKey);
    addEventListener('pagehide', () => {
      const record = this.takenParams.get(this.shown());
      sessionStorage.setItem(storageKey, JSON.stringify(record ?? null, withoutSecrets));
    });
  }

  override takeParams<Page extends PageClass>(page: Page): ParamsOf<Page> | undefined {
    const record = super.takeParams(page) ?? this.restore(page);
    if (record) this.takenParams.set(page, record);
    return record;
  }

  private shown = () => location.pathname.split('/').at(-1)!;

  private restore<Page extends PageClass>(page: Page): ParamsOf<Page> | undefined {
    if (!this.storedParams || page !== this.shown()) return undefined;
    const record = JSON.parse(this.storedParams) as ParamsOf<Page> | null;
    this.storedParams = null;
    return record ?? undefined;
  }
}

export const devConfig: ApplicationConfig = {
  providers: [{ provide: NavService, useClass: DevNavService }],
};
