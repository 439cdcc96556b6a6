import { inject, Service } from '@angular/core';
import { HomeRecords } from '../homes/home-records';
import { SwitchCommand } from '../model/command';
import { SwitchAppliance } from '../model/device';
import { tapNow } from '../rest/write';
import { LocalService } from '../storage/local.service';
import { taskQueue } from '../task-queue';
import { deviceCommands } from './device-commands';
import { HomeConnection } from './home-connection';
import { devicesOfHome, ListedDevice } from './listed-device';
import { LiveDevice } from './live-device';
import { LiveDevices } from './live-devices';
import { ScreenDevices } from './screen-devices';
import { screenRules } from './screen-rules';

/** Switches devices that are on no open screen, for NFC tags, voice commands and shortcuts. */
@Service()
export class QuickSwitch {
  private readonly connection = inject(HomeConnection);
  private readonly liveDevices = inject(LiveDevices);
  private readonly local = inject(LocalService);
  private readonly records = inject(HomeRecords);
  private readonly commands = deviceCommands(new ScreenDevices(screenRules.dashboard));
  /** One lookup at a time, so that the commands keep their order. */
  private readonly runLookup = taskQueue();

  /**
   * Replaces a pending command to the same switch. Resolves to whether the device or the cloud accepted
   * it; the user has been told if not.
   */
  async turn(command: SwitchCommand): Promise<boolean> {
    const tap = tapNow();
    const device = await this.runLookup(() => this.findDevice(command));
    const liveSwitch = device.switchAt(Number(command.switch_no));
    return this.commands.sendOnOff(liveSwitch, command.switch_state === 1, tap);
  }

  private async findDevice(command: SwitchCommand): Promise<LiveDevice> {
    const list = await this.records.loadKnownDevices();
    const devices = list ? devicesOfHome(list) : [];
    const listed = devices.find(({ id }) => id === command.device);
    this.connection.open();
    this.connection.subscribeDevices(devices);
    const device = this.liveDevices.updateFromList(listed ?? createUnlistedDevice(command));
    // The broker does not report devices of other homes: let the cloud try.
    if (!listed) device.isOnlineViaBroker.set(true);
    // After a start without internet only the stored addresses are available.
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
