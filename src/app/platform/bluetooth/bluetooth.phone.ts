import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { Bluetooth } from './bluetooth';

const missing = noPlugin('Bluetooth');

@Service()
export class PhoneBluetooth implements Bluetooth {
  isEnabled = missing;
  enable = missing;
  scan = missing;
  connect = missing;
  disconnect = missing;
  enlargePackets = missing;
  listen = missing;
  write = missing;
}
