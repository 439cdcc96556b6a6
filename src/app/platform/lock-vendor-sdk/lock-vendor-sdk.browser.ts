/*
 * Relays SDK calls to the simulator through proxies, which take the operation's name from the
 * property that is read. A run ID links each call to its callback, as several operations can
 * report at the same time.
 */
import { inject, Service } from '@angular/core';
import { BrowserBluetooth } from '../bluetooth/bluetooth.browser';
import { SimulatorLink } from '../simulator-link';
import { GatewaySdk, LockVendorSdk, LockSdk } from './lock-vendor-sdk';

type Report = (report: unknown) => void;

/**
 * Forwards each SDK call to the simulator, which sends progress reports as "lock-sdk-report"
 * events.
 */
@Service()
export class BrowserLockVendorSdk implements LockVendorSdk {
  private readonly bluetooth = inject(BrowserBluetooth);
  private readonly simulator = inject(SimulatorLink);
  private readonly reportHandlers = new Map<string, Report>();

  readonly isAvailable = true;
  readonly lock = this.createSdk<LockSdk>('lock');
  readonly gateway = this.createSdk<GatewaySdk>('gateway');

  constructor() {
    this.simulator.on<{ run: string; report: unknown }>('lock-sdk-report', ({ run, report }) =>
      this.reportHandlers.get(run)?.(report),
    );
  }

  private createSdk<Sdk>(part: string) {
    const get =
      (_: object, operation: string | symbol) =>
      (...given: unknown[]) =>
        this.run(part, String(operation), given);
    return new Proxy({}, { get }) as Sdk;
  }

  private async run(part: string, operation: string, args: unknown[]) {
    if (!(await this.bluetooth.isEnabled())) throw new Error('Bluetooth is off');
    const runId = `${part}.${operation}.${crypto.randomUUID()}`;
    const report = args.find((one) => typeof one === 'function') as Report | undefined;
    // The entry stays after the call has resolved: startScan resolves once the scan has started,
    // and its locks are reported later.
    if (report) this.reportHandlers.set(runId, report);
    // Functions cannot be sent. Of addFingerprint(0, 0, lockData, lockMac, report), the simulator
    // gets the first four values, in this order.
    const values = args.filter((one) => one !== report);
    return this.simulator.request('lock-sdk', { part, operation, run: runId, given: values });
  }
}
