import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { CrashReports } from './crash-reports';

@Service()
export class BrowserCrashReports implements CrashReports {
  private readonly surroundings = inject(Surroundings);

  async report(error: unknown) {
    this.surroundings.did('crash-report', { error: String(error) });
    return 'reported';
  }
}
