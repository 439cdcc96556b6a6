/*
 * Checks that errors are reported on phones but not in the browser, and that a rejection is
 * unwrapped first.
 */
import { TestBed } from '@angular/core/testing';
import { TestSimulatorLink } from '../../test-providers';
import { AppErrorHandler } from './app-error-handler';

describe('AppErrorHandler', () => {
  it.each([
    ['android', new Error('broken'), ['Error: broken']],
    ['ios', { rejection: new Error('wrapped') }, ['Error: wrapped']],
    ['browser', new Error('broken'), []],
  ])('reports errors on %s', (platform, error, reported) => {
    // Silences the handler's own logging.
    vi.spyOn(console, 'error').mockReturnValue();
    const phone = TestBed.inject(TestSimulatorLink);
    // Set before the handler is created and reads the platform.
    phone.state.platform = platform;
    TestBed.inject(AppErrorHandler).handleError(error);
    expect(phone.reports.map(([, details]) => (details as { error: string }).error)).toEqual(
      reported,
    );
  });
});
