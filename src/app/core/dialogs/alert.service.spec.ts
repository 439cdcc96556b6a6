import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from './alert.service';

/** One that is on the screen: a tap on it before would be lost. */
const dialog = () => vi.waitUntil(() => document.querySelector('ion-alert:not(.overlay-hidden)'));
const tap = (alert: Element, label: string) =>
  [...alert.querySelectorAll('button')].find((button) => button.textContent === label)!.click();

describe('AlertService', () => {
  const heard: unknown[] = [];
  let alerts: AlertService;
  beforeEach(() => {
    heard.length = 0;
    // Other tests may share this document.
    for (const alert of document.querySelectorAll('ion-alert')) alert.remove();
    TestBed.inject(TranslateService).setTranslation('en', { common: { okay: 'Okay' } });
    alerts = TestBed.inject(AlertService);
  });
  const hear = (what: string) => () => heard.push(what);

  it.each([
    ['Delete', ['ok', 'closed']],
    ['Cancel', ['cancel', 'closed']],
  ])('tells whoever asked of a tap on "%s"', async (label, expected) => {
    const done = alerts.showConfirm(
      'Sure?',
      '',
      'Cancel',
      'Delete',
      hear('cancel'),
      hear('ok'),
      hear('closed'),
    );
    tap(await dialog(), label);
    await done;
    expect(heard).toEqual(expected);
  });

  it('keeps a prompt open for as long as its handler answers false', async () => {
    const names: string[] = [];
    const take = ({ name }: Record<string, string>) => {
      names.push(name!);
      return names.length > 1;
    };
    await alerts.showPrompt(
      'Name',
      '',
      [{ name: 'name', value: 'Hall' }],
      'Cancel',
      hear('left'),
      'Save',
      take,
    );
    const alert = await dialog();
    tap(alert, 'Save');
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(document.contains(alert)).toBe(true);
    tap(alert, 'Save');
    await vi.waitUntil(() => !document.contains(alert));
    expect(names).toEqual(['Hall', 'Hall']);
  });

  describe('of two questions asked together', () => {
    const ask = (head: string, by: string) =>
      alerts.showConfirm(head, '', 'Cancel', 'Yes', hear(`${by} no`), hear(`${by} yes`));
    const questions = () => [...document.querySelectorAll('ion-alert')].map((all) => all.header);

    it('each gets its turn and its own answer', async () => {
      const done = Promise.all([ask('Enter?', 'first'), ask('Delete?', 'second')]);
      const first = await dialog();
      expect(questions()).toEqual(['Enter?']);
      // The second of two taps comes while the dialog closes.
      tap(first, 'Yes');
      tap(first, 'Yes');
      await vi.waitUntil(() => questions()[0] === 'Delete?');
      tap(await dialog(), 'Cancel');
      await done;
      expect(heard).toEqual(['first yes', 'second no']);
    });

    it('the same one is asked once, and again after its answer', async () => {
      const done = Promise.all([ask('Enter?', 'first'), ask('Enter?', 'second')]);
      tap(await dialog(), 'Yes');
      const again = ask('Enter?', 'third');
      await done;
      await vi.waitUntil(() => questions().length);
      tap(await dialog(), 'Yes');
      await again;
      expect(heard).toEqual(['first yes', 'third yes']);
    });
  });

  it('says the same only once at a time', async () => {
    const tell = () => alerts.showAlert('Sorry', 'Not found');
    await Promise.all([tell(), tell(), alerts.showAlert('Sorry', 'Not allowed')]);
    const shown = [...document.querySelectorAll('ion-alert')];
    expect(shown.map(({ message }) => message)).toEqual(['Not found', 'Not allowed']);
    for (const alert of shown) tap(alert, 'Okay');
    await vi.waitUntil(() => !document.querySelector('ion-alert'));
    await tell();
    tap(await dialog(), 'Okay');
    await vi.waitUntil(() => !document.querySelector('ion-alert'));
  });

  it('shows markup from a server as text', async () => {
    await alerts.showAlert('<i>Oops</i>', '<img src=x>');
    const alert = await dialog();
    expect(alert.querySelector('img, i')).toBeNull();
    expect(alert.textContent).toContain('<img src=x>');
    tap(alert, 'Okay');
    await vi.waitUntil(() => !document.contains(alert));
  });
});
