import { inject } from '@angular/core';
import { AppConstants } from '../brand/app-constants';
import { AlertService } from '../dialogs/alert.service';
import { Say } from '../dialogs/say.service';
import { hasResponse, HttpErrorObject } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { LanAccess } from '../transport/lan-access';
import { CommandFailure } from './command-sender';
import { positionNotSupported } from './curtain-sender';
import { deviceListCheck, refreshIfDeviceGone } from './device-gone';
import { LiveDevice, LiveSwitch } from './live-device';
import { PendingCommand } from './pending-command';
import { ScreenRules } from './screen-rules';
import { SmsFallback } from './sms-fallback';

/** Tells the user why a command failed, and what they can do about it. */
export class CommandFailureAlerts {
  private readonly alert = inject(AlertService);
  private readonly ds = inject(DataService);
  private readonly isListed = deviceListCheck();
  private readonly lanAccess = inject(LanAccess);
  private readonly local = inject(LocalService);
  private readonly refreshIfGone = refreshIfDeviceGone();
  private readonly say = inject(Say);
  private readonly sms = new SmsFallback();

  /** `retry` is offered in the alert for an unreachable device. */
  constructor(
    private readonly rules: ScreenRules,
    private readonly retry?: () => void,
  ) {}

  /** `on` is the state that the command should have set; dimmers and curtains have none. */
  explain(failure: CommandFailure, device: LiveDevice, liveSwitch?: LiveSwitch, on?: boolean) {
    if (failure === 'none')
      return console.info('Nothing was sent: the internet status is not known yet');
    if (failure === positionNotSupported)
      return this.say.alert('common.sorry', 'DeviceCommands.onlyEnds');
    if (failure instanceof Error) return this.say.alert('common.sorry', 'DeviceCommands.failed');
    const isUnreachable =
      failure === 'unreachable' ||
      failure.status === 424 ||
      (!hasResponse(failure) && this.local.getInternetStatus() !== 'online');
    if (isUnreachable) {
      const isSmsOffered =
        this.rules.offersSms && liveSwitch && on !== undefined && this.sms.offer(liveSwitch, on);
      if (!isSmsOffered) void this.explainUnreachable(device);
    } else if (failure.status === 404) void this.explainNotFound(device, failure);
    else if (hasResponse(failure)) this.ds.explainRefusal(failure);
    else this.say.toast('CloudRequests.lostAnswer');
  }

  /** For a command that was neither confirmed nor refused in time. */
  explainTimeout(liveSwitch: LiveSwitch, pending: PendingCommand) {
    const { device, record, pendingCommand } = liveSwitch;
    if (!pending.isSent) return void this.explainUnreachable(device);
    // No alert when the tile has been free since, or its page was left.
    const isWaiting = pendingCommand() === pending;
    if (isWaiting && record()?.switch_type === 'dual') {
      const text = pending.on ? 'DeviceCommands.unconfirmedOn' : 'DeviceCommands.unconfirmedOff';
      this.say.alert('DeviceCommands.unconfirmed', text);
    } else this.say.toast('CloudRequests.lostAnswer');
  }

  /** Says instead that the device is gone when somebody has deleted it. */
  async explainUnreachable(device?: LiveDevice): Promise<void> {
    const { name, recordId } = device?.listed() ?? {};
    // A device of another home, such as a tag's, has no name here.
    if (name && (await this.isListed(recordId)) === false) return this.explainGone();
    if (await this.lanAccess.explainRefusal()) return;
    const head = `common.${AppConstants.unable_to_communicate_head}`;
    const text = `common.${AppConstants.unable_to_communicate_body}`;
    const { retry } = this;
    if (!retry) return this.say.alert(head, text);
    void this.alert.showConfirmWithCustomButtons(
      this.say.translate(head),
      this.say.translate(text),
      [
        { text: this.say.translate('DeviceCommands.ok'), role: 'cancel' },
        { text: this.say.translate('DeviceCommands.retry'), handler: () => retry() },
      ],
    );
  }

  /** A single 404 may be wrong: only the cloud's list tells whether the device is gone. */
  private async explainNotFound(device: LiveDevice, failure: HttpErrorObject) {
    if (await this.isListed(device.listed().recordId)) this.ds.explainRefusal(failure);
    else this.explainGone();
  }

  private explainGone() {
    this.refreshIfGone({ status: 404 });
    this.say.gone('Gone.device');
  }
}
