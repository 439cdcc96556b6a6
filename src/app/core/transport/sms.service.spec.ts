/*
 * Checks which permissions are requested and when the check rejects. Granted permissions live in a
 * set that a request extends only if the user agrees, so it is the second query after a request
 * that decides.
 */
import { TestBed } from '@angular/core/testing';
import { Sms } from '../../platform/sms/sms';
import { SmsService } from './sms.service';

describe('checkPermissions', () => {
  // When both are missing and the user refuses, only SEND_SMS is requested, because the first
  // refusal throws and ends the loop.
  const cases: [what: string, held: string[], user: 'agrees' | 'refuses', asked: string[]][] = [
    ['all held', ['SEND_SMS', 'READ_PHONE_STATE'], 'refuses', []],
    ['one missing, granted', ['SEND_SMS'], 'agrees', ['READ_PHONE_STATE']],
    ['both missing, refused', [], 'refuses', ['SEND_SMS']],
  ];
  it.each(cases)('%s', async (_what, held, user, expected) => {
    const granted = new Set(held);
    const asked: string[] = [];
    const sms = {
      hasPermission: (permission: string) => Promise.resolve(granted.has(permission)),
      requestPermission: (permission: string) => {
        asked.push(permission);
        if (user === 'agrees') granted.add(permission);
        return Promise.resolve();
      },
    };
    TestBed.configureTestingModule({ providers: [{ provide: Sms, useValue: sms }] });
    const outcome = await TestBed.inject(SmsService)
      .checkPermissions()
      .then(
        () => true,
        () => false,
      );
    expect(outcome).toBe(granted.size === 2);
    expect(asked).toEqual(expected);
  });
});
