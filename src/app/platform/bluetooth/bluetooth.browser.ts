import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { Advertisement, Bluetooth, Characteristic, Place } from './bluetooth';

interface Link {
  dropped: () => void;
  heard?: (bytes: Uint8Array) => void;
}

/** The surroundings tell whether `bluetooth` is on: true, false, or "blocked" when it cannot be switched on. */
@Service()
export class BrowserBluetooth implements Bluetooth {
  private readonly surroundings = inject(Surroundings);
  private readonly links = new Map<string, Link>();
  private isSwitchedOn = false;

  constructor() {
    this.surroundings.on<{ id: string; bytes: number[] }>('bluetooth-heard', ({ id, bytes }) =>
      this.links.get(id)?.heard?.(Uint8Array.from(bytes)),
    );
    this.surroundings.on<{ id: string }>('bluetooth-dropped', ({ id }) => {
      const link = this.links.get(id);
      this.links.delete(id);
      link?.dropped();
    });
    this.surroundings.on('bluetooth', (isOn) => {
      this.isSwitchedOn = false;
      if (isOn === true) return;
      for (const [id, { dropped }] of this.links) void this.disconnect(id).then(dropped);
    });
  }

  isEnabled = async () => this.isSwitchedOn || this.surroundings.get('bluetooth') === true;

  async enable() {
    if (this.surroundings.get('bluetooth') === 'blocked') throw new Error('Bluetooth stays off');
    this.isSwitchedOn = true;
  }

  async scan(ms: number, found: (peripheral: Advertisement) => void) {
    const heard = await this.surroundings.ask<{ id: string; data: number[] }[]>('bluetooth-scan');
    for (const { id, data } of heard) found({ id, manufacturerData: Uint8Array.from(data) });
    await new Promise((over) => setTimeout(over, ms));
  }

  async connect(id: string, dropped: () => void) {
    const link = { dropped };
    this.links.set(id, link);
    const offered = await this.surroundings.ask<Characteristic[]>('bluetooth-connect', {
      peripheral: id,
    });
    if (this.links.get(id) !== link) throw new Error('The attempt to connect has ended');
    return offered;
  }

  async disconnect(id: string) {
    if (this.links.delete(id))
      await this.surroundings.ask('bluetooth-disconnect', { peripheral: id });
  }

  async enlargePackets(id: string, bytes: number) {
    await this.surroundings.ask('bluetooth-packets', { peripheral: id, bytes });
  }

  async listen(id: string, _at: Place, heard: (bytes: Uint8Array) => void) {
    const link = this.links.get(id);
    if (!link) throw new Error('Not connected');
    link.heard = heard;
  }

  async write(id: string, _at: Place, bytes: Uint8Array) {
    if (!this.links.has(id)) throw new Error('Not connected');
    await this.surroundings.ask('bluetooth-write', { peripheral: id, bytes: [...bytes] });
  }
}
