import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { Wifi } from './wifi';

@Service()
export class PhoneWifi implements Wifi {
  current = noPlugin('the name of the Wi-Fi');
  openSettings = noPlugin(
    "the phone's settings. Open them yourself, choose Wi-Fi and join the network there",
  );
}
