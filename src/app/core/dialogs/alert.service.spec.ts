/*
 * Drives the alert service with real Ionic dialogs in the page: each test opens one, waits until
 * it is visible, clicks a button by its label and reads which handlers ran. Handlers made by log
 * write into the shared calls array, so its order shows the order of events. Dialogs and calls
 * outlive a test, so both are cleared before the next one.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from './alert.service';

/** Waits until it is visible: earlier taps would be lost. */
const shownDialog = () =>
  vi.waitUntil(() => document.querySelector('ion-alert:not(.overlay-hidden)'));
/**
 * The label must equal the button's whole text; without a match the click throws and the test
 * fails.
 */
const tap = (alert: Element, label: string) =>
  [...alert.querySelectorAll('button')].find((button) => button.textContent === label)!.click();

describe('AlertService', () => {
  const calls: unknown[] = [];
  let alerts: AlertService;
  beforeEach(() => {
    calls.length = 0;
    // Left over from other tests.
    for (const alert of document.querySelectorAll('ion-alert')) alert.remove();
    // Alerts label their only button with this key, and tap looks for the translated text.
    TestBed.inject(TranslateService).setTranslation('en', { common: { okay: 'Okay' } });
    alerts = TestBed.inject(AlertService);
  });
  const log = (what: string) => () => calls.push(what);

  // The choice comes before "closed" because showConfirm awaits the dismissal before it calls
  // onDismissed.
  it.each([
    ['Delete', ['ok', 'closed']],
    ['Cancel', ['cancel', 'closed']],
  ])('calls the handlers for a tap on "%s"', async (label, expected) => {
    const done = alerts.showConfirm(
      'Sure?',
      '',
      'Cancel',
      'Delete',
      log('cancel'),
      log('ok'),
      log('closed'),
    );
    tap(await shownDialog(), label);
    await done;
    expect(calls).toEqual(expected);
  });

  it('keeps a prompt open while its handler returns false', async () => {
    const names: string[] = [];
    // The first tap makes the length 1 and returns false, so the dialog stays; the second makes it
    // 2 and returns true, so it closes.
    const onSave = ({ name }: Record<string, string>) => {
      names.push(name!);
      return names.length > 1;
    };
    await alerts.showPrompt(
      'Name',
      '',
      [{ name: 'name', value: 'Hall' }],
      'Cancel',
      log('left'),
      'Save',
      onSave,
    );
    const alert = await shownDialog();
    tap(alert, 'Save');
    // Gives a wrongly started dismissal time to remove the dialog; checked at once, it would still
    // be in the page.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(document.contains(alert)).toBe(true);
    tap(alert, 'Save');
    await vi.waitUntil(() => !document.contains(alert));
    // Two entries show that the button works again after a refused answer, and that the field kept
    // its value.
    expect(names).toEqual(['Hall', 'Hall']);
  });

  describe('with two questions at the same time', () => {
    // The name tells apart whose handlers ran, even when two callers ask the same question.
    const ask = (head: string, by: string) =>
      alerts.showConfirm(head, '', 'Cancel', 'Yes', log(`${by} no`), log(`${by} yes`));
    const questions = () => [...document.querySelectorAll('ion-alert')].map((all) => all.header);

    it('shows them one after another', async () => {
      const done = Promise.all([ask('Enter?', 'first'), ask('Delete?', 'second')]);
      const first = await shownDialog();
      // The second dialog is not even created until the first has been dismissed, so only one
      // header is found.
      expect(questions()).toEqual(['Enter?']);
      // A double tap, whose second tap comes while the dialog is closing.
      tap(first, 'Yes');
      // The first tap has set isAnswered, so this one returns false without calling the handler;
      // "first yes" is logged once.
      tap(first, 'Yes');
      await vi.waitUntil(() => questions()[0] === 'Delete?');
      tap(await shownDialog(), 'Cancel');
      await done;
      expect(calls).toEqual(['first yes', 'second no']);
    });

    it('asks the same question once, and again after the answer', async () => {
      // The second call gets the promise of the open question and its own handlers are dropped,
      // yet it also resolves when that dialog closes.
      const done = Promise.all([ask('Enter?', 'first'), ask('Enter?', 'second')]);
      tap(await shownDialog(), 'Yes');
      // The tap has already taken the question out of openQuestions, so this call queues a new
      // dialog although the first may still be closing.
      const again = ask('Enter?', 'third');
      await done;
      await vi.waitUntil(() => questions().length);
      tap(await shownDialog(), 'Yes');
      await again;
      expect(calls).toEqual(['first yes', 'third yes']);
    });
  });

  it('shows the same alert only once at a time', async () => {
    const show = () => alerts.showAlert('Sorry', 'Not found');
    // Head and text together form the key: the repeated "Not found" is skipped, while "Not
    // allowed" appears beside it, as alerts do not queue.
    await Promise.all([show(), show(), alerts.showAlert('Sorry', 'Not allowed')]);
    const shown = [...document.querySelectorAll('ion-alert')];
    expect(shown.map(({ message }) => message)).toEqual(['Not found', 'Not allowed']);
    for (const alert of shown) tap(alert, 'Okay');
    await vi.waitUntil(() => !document.querySelector('ion-alert'));
    // Dismissal has freed the key, so the same alert can be shown again.
    await show();
    tap(await shownDialog(), 'Okay');
    await vi.waitUntil(() => !document.querySelector('ion-alert'));
  });

  it('shows HTML from the server as text', async () => {
    await alerts.showAlert('<i>Oops</i>', '<img src=x>');
    const alert = await shownDialog();
    // Parsed as HTML, the header would yield an i element and the message an img.
    expect(alert.querySelector('img, i')).toBeNull();
    expect(alert.textContent).toContain('<img src=x>');
    tap(alert, 'Okay');
    await vi.waitUntil(() => !document.contains(alert));
  });
});
