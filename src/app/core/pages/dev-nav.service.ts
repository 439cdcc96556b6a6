import { ApplicationConfig, Service } from '@angular/core';
import { NavService } from './nav.service';
import { PageClass } from './page-paths';
import { ParamsOf } from './page-params-types';

const storeKey = 'page-record';
/** Fields that the browser must not keep in the clear; the page finds its record without them. */
const secretField = /pass(word)?$|secret|token|^(apikey|encryptKey|cs|device_pin|otp)$/i;
const withoutSecrets = (field: string, value: unknown) =>
  secretField.test(field) ? undefined : value;

/** While the application is developed, the page that a change of code reloads finds its record again. */
@Service({ autoProvided: false })
class DevNavService extends NavService {
  private readonly taken = new Map<string, unknown>();
  private kept = sessionStorage.getItem(storeKey);

  constructor() {
    super();
    // What cannot be kept must not leave the one before in its place.
    sessionStorage.removeItem(storeKey);
    addEventListener('pagehide', () => {
      const record = this.taken.get(this.shown());
      sessionStorage.setItem(storeKey, JSON.stringify(record ?? null, withoutSecrets));
    });
  }

  override take<Page extends PageClass>(page: Page): ParamsOf<Page> | undefined {
    const record = super.take(page) ?? this.recall(page);
    if (record) this.taken.set(page, record);
    return record;
  }

  private shown = () => location.pathname.split('/').at(-1)!;

  private recall<Page extends PageClass>(page: Page): ParamsOf<Page> | undefined {
    if (!this.kept || page !== this.shown()) return undefined;
    const record = JSON.parse(this.kept) as ParamsOf<Page> | null;
    this.kept = null;
    return record ?? undefined;
  }
}

export const devConfig: ApplicationConfig = {
  providers: [{ provide: NavService, useClass: DevNavService }],
};
