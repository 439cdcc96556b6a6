import { TestBed } from '@angular/core/testing';
import { TestSurroundings } from '../../test-providers';
import { AppErrorHandler } from './app-error-handler';

describe('AppErrorHandler', () => {
  it.each([
    ['android', new Error('broken'), ['Error: broken']],
    ['ios', { rejection: new Error('wrapped') }, ['Error: wrapped']],
    ['browser', new Error('broken'), []],
  ])('reports what goes wrong on %s', (platform, error, reported) => {
    vi.spyOn(console, 'error').mockReturnValue();
    const phone = TestBed.inject(TestSurroundings);
    phone.state.platform = platform;
    TestBed.inject(AppErrorHandler).handleError(error);
    expect(phone.done.map(([, details]) => (details as { error: string }).error)).toEqual(reported);
  });
});
