/*
 * Checks that overlapping saves of light names report their outcome once, and that names which
 * failed to save stay pending. Fakes stand in for the prompt, the records and the messages, so the
 * test itself decides when each request ends.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { AlertService } from '../../core/dialogs/alert.service';
import { Say } from '../../core/dialogs/say.service';
import { HomeRecords } from '../../core/homes/home-records';
import { Err, Ok } from '../../core/model/http-error';
import { LightNames } from './light-names';
import { RemoteState } from './remote-state';

it('tells once how saving ended when two lights are named in a row', () => {
  const toasts: string[] = [];
  const requests: { ok: Ok<object>; err: Err }[] = [];
  // Calls its last argument, the submit handler, at once, so assignName has already started a save
  // when it returns.
  const showPrompt = (...texts: unknown[]) =>
    (texts.at(-1) as (values: object) => void)({ lightName: 'Desk' });
  const save = () => (ok: Ok<object>, err: Err) => requests.push({ ok, err });
  const remote = { id: signal('remote'), appliance: signal({ _id: 'remote' }) };
  TestBed.configureTestingModule({
    providers: [
      LightNames,
      { provide: RemoteState, useValue: remote },
      { provide: AlertService, useValue: { showPrompt } },
      { provide: HomeRecords, useValue: { save, change: () => undefined } },
      {
        provide: Say,
        useValue: { translate: (key: string) => key, toast: (key: string) => toasts.push(key) },
      },
    ],
  });
  const names = TestBed.inject(LightNames);
  names.assignName('LIGHT 1');
  names.assignName('LIGHT 2');
  // The later request contains both names.
  requests[0]!.err({ status: 0 });
  // Naming the second light replaced the unsaved names, so the first request no longer holds the
  // latest ones and its failure stays silent.
  expect(toasts).toEqual([]);
  requests[1]!.err({ status: 500 });
  expect(toasts).toEqual(['common.retry']);
  names.assignName('LIGHT 2');
  requests[2]!.ok({});
  expect(toasts).toEqual(['common.retry', 'common.success']);
});
