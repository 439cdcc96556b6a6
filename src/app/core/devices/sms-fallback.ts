/*
 * Asks the user whether to switch a device by text message, and sends the message after a yes.
 * `offer` decides synchronously whether the device qualifies and which state to propose; the
 * answer arrives later through the dialog's callbacks. The last state sent is kept on the device
 * and shapes the next offer.
 */
import { inject } from '@angular/core';
import { AppConstants } from '../brand/app-constants';
import { AlertService } from '../dialogs/alert.service';
import { answerExpiry } from '../dialogs/answer-expiry';
import { LoaderService } from '../dialogs/loader.service';
import { Say } from '../dialogs/say.service';
import { HomeRecords } from '../homes/home-records';
import { SmsService } from '../transport/sms.service';
import { getSmsMessage } from '../utils/devices';
import { LiveDevice, LiveSwitch } from './live-device';

const { GSM, WIFI_AND_GSM } = AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES;

/** Offers to switch an unreachable device by a text message, if it has a SIM card. */
export class SmsFallback {
  private readonly alert = inject(AlertService);
  private readonly loader = inject(LoaderService);
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);
  private readonly sms = inject(SmsService);

  /** Returns whether the device takes text messages, and the user was asked. */
  offer({ device, record }: LiveSwitch, on: boolean): boolean {
    const { phone_number, connectivity_type } = device.listed().info;
    const hasSim = connectivity_type === GSM || connectivity_type === WIFI_AND_GSM;
    if (!phone_number || !hasSim) return false;
    // Text messages are not answered: a one-button switch offers the opposite of the last one.
    const isDual = record()?.switch_type === 'dual';
    // If the last message turned a one-button switch on, the next offer is to turn it off,
    // whatever `on` says. Before the first message `on` decides.
    const nextState = isDual || device.lastSmsState === undefined ? on : !device.lastSmsState;
    const expiry = answerExpiry();
    void this.alert.showConfirm(
      this.say.translate('DeviceCommands.sms'),
      this.say.translate('DeviceCommands.smsText'),
      this.say.translate('common.cancel'),
      this.say.translate(nextState ? 'DeviceCommands.turnOn' : 'DeviceCommands.turnOff'),
      () => undefined,
      () => void (expiry.hasExpired() || this.send(device, phone_number, nextState)),
      expiry.stop,
      () => !expiry.hasExpired() && !this.records.isGone('devices', device.listed().recordId),
    );
    // Says only that the question was put; the user may still decline.
    return true;
  }

  private async send(device: LiveDevice, phoneNumber: string, on: boolean) {
    void this.loader.showLoading(this);
    try {
      await this.sms.sendSms(phoneNumber, getSmsMessage(Number(on)));
      // Set only after sending has succeeded, so that a failed message does not reverse the next
      // offer.
      device.lastSmsState = on;
    } catch (failure) {
      // The failure may be null or have no message; the general text is shown then.
      const { message } = (failure ?? {}) as { message?: string };
      this.say.alert('common.sorry', message || 'DeviceCommands.smsFailed');
    } finally {
      void this.loader.dismiss(this);
    }
  }
}
