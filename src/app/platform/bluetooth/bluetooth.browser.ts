/*
 * Plays Bluetooth peripherals through the simulator: requests carry out scans, connections and
 * writes, while events bring received values and lost connections. The map of connections ties
 * these together. An entry is made when an attempt starts, receives its value handler on
 * subscribing, and is removed by a disconnect, a drop or Bluetooth going off. Subscribing and
 * writing therefore need a preceding `connect`.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Advertisement, Bluetooth, Characteristic, CharacteristicId } from './bluetooth';

interface Connection {
  onDisconnected: () => void;
  /**
   * Unset until `subscribe`; values that arrive earlier are dropped.
   */
  onValue?: (bytes: Uint8Array) => void;
}

/** The simulator's `bluetooth` state is true, false, or "blocked" if it cannot be switched on. */
@Service()
export class BrowserBluetooth implements Bluetooth {
  private readonly simulator = inject(SimulatorLink);
  private readonly connections = new Map<string, Connection>();
  /**
   * Set by `enable` and laid over the simulator's own state until that state changes.
   */
  private isSwitchedOn = false;

  constructor() {
    this.simulator.on<{ id: string; bytes: number[] }>('bluetooth-heard', ({ id, bytes }) =>
      this.connections.get(id)?.onValue?.(Uint8Array.from(bytes)),
    );
    this.simulator.on<{ id: string }>('bluetooth-dropped', ({ id }) => {
      const link = this.connections.get(id);
      // Removed before the handler runs, so a handler that reconnects at once does not lose its
      // new entry.
      this.connections.delete(id);
      link?.onDisconnected();
    });
    this.simulator.on('bluetooth', (isOn) => {
      // A change in the simulator overrules an earlier `enable`. With the state false, `enable`
      // makes `isEnabled` true; when the simulator then sends false again, `isEnabled` is false
      // and the connections end.
      this.isSwitchedOn = false;
      if (isOn === true) return;
      // `disconnect` deletes the entry while the loop runs, which a Map allows. It does not call
      // the handler itself, so that is done here once the simulator has replied.
      for (const [id, { onDisconnected }] of this.connections)
        void this.disconnect(id).then(onDisconnected);
    });
  }

  isEnabled = async () => this.isSwitchedOn || this.simulator.get('bluetooth') === true;

  async enable() {
    if (this.simulator.get('bluetooth') === 'blocked')
      throw new Error('Bluetooth could not be switched on');
    this.isSwitchedOn = true;
  }

  async scan(ms: number, onFound: (peripheral: Advertisement) => void) {
    const advertisements =
      await this.simulator.request<{ id: string; data: number[] }[]>('bluetooth-scan');
    for (const { id, data } of advertisements)
      onFound({ id, manufacturerData: Uint8Array.from(data) });
    // The simulator's peripherals are all reported at once; the wait then keeps the scan open for
    // its full time.
    await new Promise((over) => setTimeout(over, ms));
  }

  async connect(id: string, onDisconnected: () => void) {
    const connection = { onDisconnected };
    // Stored before the request, so that `disconnect` can cancel the attempt while it is under
    // way.
    this.connections.set(id, connection);
    const characteristics = await this.simulator.request<Characteristic[]>('bluetooth-connect', {
      peripheral: id,
    });
    // Compares the object and not just the id: after a disconnect and a second `connect` to the
    // same peripheral, the entry exists but belongs to the newer attempt, so this one must fail.
    if (this.connections.get(id) !== connection)
      throw new Error('The connection attempt was cancelled');
    return characteristics;
  }

  async disconnect(id: string) {
    // `delete` is false for an unknown id, so disconnecting twice sends one request.
    if (this.connections.delete(id))
      await this.simulator.request('bluetooth-disconnect', { peripheral: id });
  }

  async requestMtu(id: string, bytes: number) {
    await this.simulator.request('bluetooth-packets', { peripheral: id, bytes });
  }

  async subscribe(id: string, _at: CharacteristicId, onValue: (bytes: Uint8Array) => void) {
    const connection = this.connections.get(id);
    if (!connection) throw new Error('Not connected');
    // There is one handler per connection, whatever the characteristic; subscribing again replaces
    // it.
    connection.onValue = onValue;
  }

  async write(id: string, _at: CharacteristicId, bytes: Uint8Array) {
    if (!this.connections.has(id)) throw new Error('Not connected');
    await this.simulator.request('bluetooth-write', { peripheral: id, bytes: [...bytes] });
  }
}
