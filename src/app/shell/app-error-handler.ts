/*
 * Logs each uncaught error and, on a phone with crash reporting configured, also sends it as a
 * report.
 */
import { ErrorHandler, inject, Service } from '@angular/core';
import { crashReportingOptions } from '../core/brand/crash-reporting';
import { CrashReports } from '../platform/crash-reports/crash-reports';
import { Phone } from '../platform/phone/phone';

/** Receives all uncaught errors. */
@Service()
export class AppErrorHandler implements ErrorHandler {
  private readonly phone = inject(Phone);
  private readonly crashReports = inject(CrashReports);

  /**
   * Object() turns null into an empty object, so even a thrown null can be examined for a
   * rejection.
   */
  handleError(error: unknown) {
    console.error('FROM ERROR HANDLER', error);
    if (this.phone.kind === 'browser' || !crashReportingOptions.dsn) return;
    // An unhandled rejection wraps the error.
    const { rejection } = Object(error) as { rejection?: unknown };
    // Without the second callback, a failed report would itself become an uncaught error.
    this.crashReports.report(rejection ?? error).then(
      (answer) => console.log('Error reported', answer),
      (failure: unknown) => console.error('Error could not be reported', failure),
    );
  }
}
