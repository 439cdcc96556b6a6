import { Service, signal } from '@angular/core';

const sameList = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((item, at) => item === b[at]);
const list = <Item>() => signal<readonly Item[]>([], { equal: sameList });

/** What a device told of its outputs, by the broker or at home; times count by `performance.now()`. */
export class Outputs {
  /** It answers on the home network. */
  readonly answers = signal(false);
  /** By output, as far as it told. */
  readonly relays = list<boolean>();
  readonly dimmers = list<number | undefined>();
  toldMs = 0;
  answeredMs = 0;
}

/** One state of each device for all screens, whichever of them heard it. */
@Service()
export class KnownOutputs {
  private readonly byDevice = new Map<string, Outputs>();

  of(deviceId: string): Outputs {
    const outputs = this.byDevice.get(deviceId) ?? new Outputs();
    this.byDevice.set(deviceId, outputs);
    return outputs;
  }
}
