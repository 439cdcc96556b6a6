/*
 * Runs each command of the page against fake dialogs and a fake SMS service. The typed entries are
 * fed to the prompt one after another and each confirmation is accepted, so the results are the
 * exact SMS text and the number of refused entries.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { SmsService } from '../core/transport/sms.service';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { NavService } from '../core/pages/nav.service';
import { ManageSmsAccessPage } from './manage-sms-access.page';

describe('ManageSmsAccessPage', () => {
  type Command = 'listUsers' | 'addUser' | 'deleteUser';
  // In the fourth case four entries are refused, each with a toast, and the fifth is sent. In the
  // last case the only entry is refused and the next prompt is cancelled, so nothing is sent.
  const cases: [command: Command, typed: string[], text: string | undefined, refused: number][] = [
    ['listUsers', [], 'LIST 4321', 0],
    ['addUser', ['0987654321'], 'ADD 4321 0987654321', 0],
    ['deleteUser', ['+919876543210'], 'DEL 4321 +919876543210', 0],
    // Input that is not a number never becomes part of a command.
    ['addUser', ['', '12abc', '12 ADD 99', '12\n', '98765'], 'ADD 4321 98765', 4],
    ['addUser', ['12abc'], undefined, 1],
  ];
  it.each(cases)('%s with %j sends %j', async (command, typed, sentText, refused) => {
    const sendSms = vi.fn<SmsService['sendSms']>().mockResolvedValue(undefined);
    const toast = vi.fn<Say['toast']>();
    // A copy, because taking entries with shift would otherwise empty the array in the table of
    // cases.
    const entries = [...typed];
    /** Cancels when no entries are left. */
    const showPrompt = (...[, , , , , , right]: Parameters<AlertService['showPrompt']>) => {
      const entry = entries.shift();
      // The callback is the seventh argument of showPrompt. Leaving it uncalled and only reporting
      // the dismissal stands for a cancelled prompt.
      if (entry !== undefined) right({ text: entry });
      return Promise.resolve({ onDidDismiss: () => Promise.resolve() });
    };
    // The sixth argument is the callback for agreeing, which is called at once.
    const showConfirm = (...[, , , , , agree]: Parameters<AlertService['showConfirm']>) =>
      Promise.resolve(agree());
    const pump = { device_info: { phone_number: '9000000100', device_pin: '4321' } };
    const lists = { refresh: () => undefined, find: () => pump, isGone: () => false };
    const records = { home: signal('lake'), ...lists };
    TestBed.configureTestingModule({
      providers: [
        { provide: AlertService, useValue: { showPrompt, showConfirm } },
        { provide: HomeRecords, useValue: records },
        { provide: NavService, useValue: { takeParams: () => ({ id: 'pump' }) } },
        {
          provide: Say,
          useValue: { toast, alert: () => undefined, translate: (key: string) => key },
        },
        { provide: SmsService, useValue: { sendSms } },
      ],
    });
    // Without template and imports, only the logic of the class is exercised.
    TestBed.overrideComponent(ManageSmsAccessPage, { set: { imports: [], template: '' } });
    const page = TestBed.createComponent(ManageSmsAccessPage).componentInstance;
    // Bracket access reaches the protected commands.
    await page[command]();
    // Compares the whole list of calls, so a second SMS would fail the test as well.
    expect(sendSms.mock.calls).toEqual(sentText ? [['9000000100', sentText]] : []);
    expect(toast).toHaveBeenCalledTimes(refused);
  });
});
