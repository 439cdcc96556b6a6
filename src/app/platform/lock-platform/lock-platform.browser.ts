/*
 * Turns method calls on `lock` and `gateway` into messages to the surroundings, so no SDK method
 * is written out here. Each call gets its own run ID, under which its callback is kept; incoming
 * reports carry that ID and so find their callback.
 */
import { inject, Service } from '@angular/core';
import { BrowserBluetooth } from '../bluetooth/bluetooth.browser';
import { Surroundings } from '../simulator-link';
import { GatewaySdk, LockPlatform, LockSdk } from './lock-platform';

type Report = (report: unknown) => void;

/** Has the surroundings do each operation of the SDK; what they report meanwhile comes as "lock-sdk-report". */
@Service()
export class BrowserLockPlatform implements LockPlatform {
  private readonly bluetooth = inject(BrowserBluetooth);
  private readonly surroundings = inject(Surroundings);
  private readonly reports = new Map<string, Report>();

  readonly present = true;
  readonly lock = this.sdk<LockSdk>('lock');
  readonly gateway = this.sdk<GatewaySdk>('gateway');

  constructor() {
    this.surroundings.on<{ run: string; report: unknown }>('lock-sdk-report', ({ run, report }) =>
      this.reports.get(run)?.(report),
    );
  }

  private sdk<Sdk>(part: string) {
    const get =
      (_: object, operation: string | symbol) =>
      (...given: unknown[]) =>
        this.ask(part, String(operation), given);
    // The proxy has a function for every name, even `then`. Awaiting it would therefore start an
    // operation called "then".
    return new Proxy({}, { get }) as Sdk;
  }

  private async ask(part: string, operation: string, given: unknown[]) {
    if (!(await this.bluetooth.isEnabled())) throw new Error('Bluetooth is off');
    const run = `${part}.${operation}.${crypto.randomUUID()}`;
    const report = given.find((one) => typeof one === 'function') as Report | undefined;
    // Stored before asking, so that a report sent during the operation finds its callback.
    if (report) this.reports.set(run, report);
    const values = given.filter((one) => one !== report);
    return this.surroundings.ask('lock-sdk', { part, operation, run, given: values });
  }
}
