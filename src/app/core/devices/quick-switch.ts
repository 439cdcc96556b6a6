import { inject, Service } from '@angular/core';
import { EventsService } from '../events.service';
import { SwitchCommand } from '../model/command';
import { SwitchAppliance } from '../model/device';
import { LocalService } from '../storage/local.service';
import { commandRoad } from './command-road';
import { DeviceFeed } from './device-feed';
import { HomeConnection } from './home-connection';
import { HomeDevices } from './home-devices';
import { devicesOfHome, KnownDevice } from './known-device';
import { screenRules } from './screen-rules';

/** Turns switches that no screen shows, by the same roads as a tap on the dashboard. */
@Service()
export class QuickSwitch {
  private readonly connection = inject(HomeConnection);
  private readonly local = inject(LocalService);
  private readonly kept = inject(HomeDevices);
  private readonly feed = new DeviceFeed({ ...screenRules.dashboard, explainsFailure: true });
  private readonly road = commandRoad(this.feed);
  /** The last command to each output: the next one waits until it has ended. */
  private readonly last = new Map<string, Promise<boolean>>();

  constructor() {
    inject(EventsService).subscribe('_mqt', this.feed.hear);
  }

  /** Resolves to whether the device or the cloud has obeyed; why not, the user reads. */
  turn(command: SwitchCommand): Promise<boolean> {
    const output = `${command.device} ${command.switch_no}`;
    const before = this.last.get(output) ?? Promise.resolve(false);
    const turned = before.then(() => this.send(command));
    // What went wrong with one keeps none of the next from being sent.
    this.last.set(
      output,
      turned.catch(() => false),
    );
    return turned;
  }

  private async send(command: SwitchCommand): Promise<boolean> {
    const { device: id, switch_no, switch_state } = command;
    const list = await this.kept.recall(this.local.getCurrentHome() ?? '');
    const devices = list ? devicesOfHome(list) : [];
    const isListed = devices.some((device) => device.id === id);
    this.connection.open();
    if (list) this.connection.listen(devices);
    this.feed.know(isListed ? devices : [...devices, unlisted(command)]);
    // The broker tells nothing of other homes: there the cloud finds out.
    if (!isListed) this.feed.device(id)!.heard.set(true);
    // After a restart without internet the addresses of the last time are all there is.
    await this.local.updateDomainMap2();
    return new Promise((end) => {
      const output = this.feed.switchOf(id, switch_no)!;
      this.road.turn(
        output,
        switch_state === 1,
        () => end(true),
        () => end(false),
      );
    });
  }
}

const unlisted = ({ device, userdevice, switch_no, id }: SwitchCommand): KnownDevice => ({
  id: device,
  recordId: userdevice,
  name: '',
  info: {},
  switches: [{ _id: id, switch_no: Number(switch_no) } as SwitchAppliance],
});
