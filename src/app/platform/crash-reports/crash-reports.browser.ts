/*
 * Sends uncaught errors to the simulator and returns a fixed id.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { CrashReports } from './crash-reports';

@Service()
export class BrowserCrashReports implements CrashReports {
  private readonly simulator = inject(SimulatorLink);

  async report(error: unknown) {
    // Keeps the name and message but not the stack: `new Error('x')` becomes "Error: x".
    this.simulator.report('crash-report', { error: String(error) });
    return 'reported';
  }
}
