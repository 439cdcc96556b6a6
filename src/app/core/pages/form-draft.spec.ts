/*
 * Checks how a form draft follows its record.
 */
import { signal } from '@angular/core';
import { formDraft } from './form-draft';

it('shows the newest record with the user’s changes, and returns only these', () => {
  const record = signal({ name: 'Fan', days: [1, 2], on: true });
  const form = formDraft(record);
  // The new array has the same content as the recorded one, so `days` is no change and later
  // follows the record to [3].
  form.change({ name: 'Big Fan', days: [1, 2] });
  record.set({ name: 'Old Fan', days: [3], on: false });
  expect(form()).toEqual({ name: 'Big Fan', days: [3], on: false });
  expect(form.changes()).toEqual({ name: 'Big Fan' });
  form.change({ name: 'Old Fan' });
  expect(form.changes()).toEqual({});
});
