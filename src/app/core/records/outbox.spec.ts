/*
 * Checks when an outbox lets go of an item, with a sender whose requests stay open until the test
 * calls `end`. `send` reaches the sender before its first await, so `sent[0]` exists right after
 * the call.
 */
import { TestBed } from '@angular/core/testing';
import { HttpErrorObject } from '../model/http-error';
import { LocalService } from '../storage/local.service';
import { outbox } from './outbox';

describe('outbox', () => {
  /** Requests to the cloud, which wait for `end`. */
  let sent: { item: string; end: (failure?: HttpErrorObject) => void }[];
  let box: ReturnType<typeof outbox<string>>;
  beforeEach(async () => {
    localStorage.clear();
    sent = [];
    // `flush` returns at once without a token, so the first test would never see its second
    // request.
    await TestBed.inject(LocalService).setToken('T');
    box = TestBed.runInInjectionContext(() =>
      outbox<string>('wubo_untoldSecrets', (_ds, _id, item) => {
        const { promise, resolve: end } = Promise.withResolvers<HttpErrorObject | undefined>();
        sent.push({ item, end });
        return promise;
      }),
    );
  });

  it('keeps an item that has replaced the one being sent', async () => {
    box.put('lamp', 'old');
    const isSent = box.send('lamp');
    box.put('lamp', 'new');
    sent[0]!.end();
    expect(await isSent).toBe(true);
    expect(box.get('lamp')).toBe('new');
    // Not awaited, because nothing ends this request and the promise would stay open.
    void box.flush();
    expect(sent.map(({ item }) => item)).toEqual(['old', 'new']);
  });

  // A 403 drops the item although `send` resolves to false; after 0 or 401 it stays for a later
  // attempt.
  it.each([
    ['accepts it', undefined, undefined],
    ['denies access to the device', 403, undefined],
    ['does not answer', 0, 'secret'],
    ['refuses the token', 401, 'secret'],
  ])('when the cloud %s (%s), keeps %s', async (_what, status, kept) => {
    box.put('lamp', 'secret');
    const isSent = box.send('lamp');
    sent[0]!.end(status === undefined ? undefined : { status });
    expect(await isSent).toBe(status === undefined);
    expect(box.get('lamp')).toBe(kept);
  });
});
