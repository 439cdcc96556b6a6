/*
 * Tests the confirm function against a fake showConfirm that shows nothing but keeps the texts,
 * handlers and isWanted check it receives. Tests then play the user by calling these, and move
 * fake time to let answers expire.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { AlertService } from './alert.service';
import { confirmDialog } from './confirm-dialog';

/**
 * confirmDialog calls inject, so it has to run while a component is being created.
 */
@Component({ template: '' })
class Page {
  readonly confirm = confirmDialog();
}

describe('confirmDialog', () => {
  let tap: Record<'ok' | 'cancel', () => unknown>;
  let isWanted: () => boolean;
  let close: () => void;
  let texts: string[];
  const ask = (options = {}) =>
    TestBed.createComponent(Page).componentInstance.confirm({
      head: 'Unable to reach dongle',
      text: 'The dongle is offline',
      ok: "I'm Nearby",
      ...options,
    });

  beforeEach(() => {
    vi.useFakeTimers();
    const showConfirm: AlertService['showConfirm'] = (...options) => {
      texts = options.slice(0, 4) as string[];
      tap = { cancel: options[4], ok: options[5] };
      // Taken by position: the eighth argument of showConfirm.
      isWanted = options[7]!;
      // Stays pending until close is called, so a tap alone must settle the answer.
      return new Promise((resolve) => (close = resolve));
    };
    TestBed.configureTestingModule({
      providers: [{ provide: AlertService, useValue: { showConfirm } }],
    });
  });
  afterEach(() => vi.useRealTimers());

  it.each([
    ['the user confirms', () => tap.ok(), true],
    ['the user cancels', () => tap.cancel(), false],
    ['the dialog is dismissed or not shown', () => close(), false],
  ])('resolves when %s', async (_, end, expected) => {
    const answer = ask();
    end();
    expect(await answer).toBe(expected);
  });

  it('keeps a question open that no command waits for', async () => {
    const answer = ask();
    // An hour passes, but without `expires` no expiry is started.
    vi.advanceTimersByTime(3_600_000);
    expect(isWanted()).toBe(true);
    tap.ok();
    expect(await answer).toBe(true);
  });

  it.each([
    ['a minute', () => vi.advanceTimersByTime(60_000)],
    ['a sleep of the phone', () => vi.setSystemTime(Date.now() + 10_000)],
  ])('does not let a command follow after %s', async (_, wait) => {
    const answer = ask({ expires: true, command: 'Unlock Back Door' });
    expect(texts[1]).toBe('Unlock Back Door\nThe dongle is offline');
    vi.advanceTimersByTime(59_000);
    expect(isWanted()).toBe(true);
    wait();
    expect(isWanted()).toBe(false);
    // Even a tap on ok now resolves to false.
    tap.ok();
    expect(await answer).toBe(false);
  });
});
