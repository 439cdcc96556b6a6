import { inject, Service } from '@angular/core';
import { HomeRecords } from '../homes/home-records';
import { SwitchCommand } from '../model/command';
import { SwitchAppliance } from '../model/device';
import { LocalService } from '../storage/local.service';
import { deviceCommands } from './device-commands';
import { ScreenDevices } from './screen-devices';
import { HomeConnection } from './home-connection';
import { devicesOfHome, ListedDevice } from './listed-device';
import { LiveDevices } from './live-devices';
import { screenRules } from './screen-rules';

/** Turns switches that no screen shows, by the same roads as a tap on the dashboard. */
@Service()
export class QuickSwitch {
  private readonly connection = inject(HomeConnection);
  private readonly live = inject(LiveDevices);
  private readonly local = inject(LocalService);
  private readonly records = inject(HomeRecords);
  private readonly commands = deviceCommands(new ScreenDevices(screenRules.dashboard));
  /** The devices become known in the order of the commands to them. */
  private known: Promise<unknown> = Promise.resolve();

  /**
   * Resolves to whether the device or the cloud has obeyed; why not, the user reads. A later command to
   * the same output takes the place of one that is still under way.
   */
  async turn(command: SwitchCommand): Promise<boolean> {
    const known = this.known.then(() => this.findDevice(command));
    this.known = known.catch(() => undefined);
    const liveSwitch = (await known).switchAt(Number(command.switch_no));
    return this.commands.sendOnOff(liveSwitch, command.switch_state === 1);
  }

  private async findDevice(command: SwitchCommand) {
    const list = await this.records.loadKnownDevices();
    const devices = list ? devicesOfHome(list) : [];
    const about = devices.find(({ id }) => id === command.device);
    this.connection.open();
    this.connection.subscribeDevices(devices);
    const device = this.live.updateFromList(about ?? createUnlistedDevice(command));
    // The broker tells nothing of other homes: there the cloud finds out.
    if (!about) device.isOnlineViaBroker.set(true);
    // After a restart without internet the addresses of the last time are all there is.
    await this.local.updateDomainMap2();
    return device;
  }
}

const createUnlistedDevice = ({
  device,
  userdevice,
  switch_no,
  id,
}: SwitchCommand): ListedDevice => ({
  id: device,
  recordId: userdevice,
  name: '',
  info: {},
  switches: [{ _id: id, switch_no: Number(switch_no) } as SwitchAppliance],
});
