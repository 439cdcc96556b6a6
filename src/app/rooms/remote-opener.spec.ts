/*
 * Checks what the user gets to see when a remote is opened, with fakes in place of the cloud, the
 * dialogs and the navigation. The fakes write to one shared list in the order of their calls: an
 * alert adds its heading, a prompt its labels, a navigation its page and state. Each expectation
 * compares that whole list, so an extra dialog fails a test too.
 */
import { ElementRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../core/dialogs/alert.service';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { remoteOpener } from './remote-opener';

const paired_ud = { _id: 'ud-1', wd_id: 'blaster' };
const tv = (_id: string, more = {}) => ({
  _id,
  name: `TV ${_id}`,
  type: 'TV',
  remote_codeset: 'codes',
  room_id: { _id: 'hall', name: 'Hall' },
  paired_ud,
  ...more,
});
/**
 * Each of these misses the search for a TV in the hall for one reason: no room, another room,
 * another type.
 */
const elsewhere = [
  tv('x', { room_id: null }),
  tv('y', { room_id: { _id: 'attic', name: 'Attic' } }),
  tv('z', { type: 'Air Conditioner' }),
];

/** Returns what the user sees with these appliances; of several remotes they choose the last. */
async function openedWith(appliances: object[]): Promise<unknown[]> {
  const seen: unknown[] = [];
  TestBed.configureTestingModule({
    providers: [
      {
        provide: DataService,
        useValue: {
          background: {
            // Answers within the call itself, so no test has to wait for a timer or a server.
            getIrAppliances: (_: string, ok: (all: object) => void) => ok({ appliances }),
          },
        },
      },
      {
        provide: AlertService,
        useValue: {
          showAlert: (head: string) => seen.push(head),
          // Arguments are taken by position: the third holds the choices and the seventh is the
          // callback, so a changed parameter order breaks this fake.
          showPrompt(...[, , inputs, , , , choose]: [...unknown[]]) {
            const choices = inputs as { label: string; value: unknown }[];
            seen.push(choices.map(({ label }) => label));
            (choose as (value: unknown) => void)(choices.at(-1)!.value);
          },
        },
      },
      {
        provide: NavService,
        useValue: { push: (page: string, state: object) => seen.push(page, state) },
      },
      { provide: TranslateService, useValue: { instant: (key: string) => key } },
      { provide: ElementRef, useValue: { nativeElement: document.createElement('div') } },
    ],
  });
  TestBed.inject(LocalService).setCurrentHome('home');
  // `remoteOpener` calls `inject` and needs the injection context; the function it returns does
  // not.
  await TestBed.runInInjectionContext(remoteOpener)('TV', { room_id: 'hall' });
  return seen;
}

describe('remoteOpener', () => {
  it('opens the only remote', async () => {
    expect(await openedWith([...elsewhere, tv('1')])).toEqual(['RealRemotePage_X', { id: '1' }]);
  });

  it('lets the user choose between several remotes', async () => {
    expect(await openedWith([tv('1'), tv('2')])).toEqual([
      ['TV 1', 'TV 2'],
      'RealRemotePage_X',
      { id: '2' },
    ]);
  });

  it('explains a missing remote or blaster', async () => {
    expect(await openedWith(elsewhere)).toEqual(['SwitchesInRoomPage.notAvailable']);
    // The first call has already created the injector, and TestBed refuses new providers until it
    // is reset.
    TestBed.resetTestingModule();
    expect(await openedWith([tv('1', { paired_ud: 'null' })])).toEqual(['common.sorry']);
  });
});
