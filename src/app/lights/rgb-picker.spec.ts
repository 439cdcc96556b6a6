/*
 * Checks what the picker returns when it is submitted untouched, with and without starting values.
 * Each case renders the component inside a stand-alone ion-modal element, clicks its button and
 * reads the argument that reached the modal's stubbed dismiss.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { RGBPickerPage } from './rgb-picker.modal';

/** The picker's result if the user changes nothing. */
async function submitted(inputs: Record<string, string>) {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  // Only the inputs that a case names are bound, so the others keep their defaults.
  const bindings = Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value));
  const picker = TestBed.createComponent(RGBPickerPage, { bindings });
  const dismiss = vi.fn();
  const modal = Object.assign(document.createElement('ion-modal'), { dismiss });
  modal.append(picker.nativeElement as Node);
  // The button exists only after the first rendering, hence the wait before the click.
  await picker.whenStable();
  modal.querySelector<HTMLElement>('ui-action-button')!.click();
  return dismiss.mock.calls[0]?.[0] as unknown;
}

it.each([
  [{ mode: 'brightness' }, '153.00'],
  [{ mode: 'brightness', presentBrightness: '0' }, '0.00'],
  [{ mode: 'color', presentColor: '#00FF00' }, '#00FF00'],
  [
    { mode: 'www', presentKelvin: 'K3000' },
    { color: '#ffeecb', temp: 'K3000' },
  ],
  [{ mode: 'www' }, { color: '#fefefe', temp: 'K4285' }],
])('returns %o unchanged as %o', async (inputs, result) => {
  expect(await submitted(inputs)).toEqual(result);
});
