/*
 * Controls a GSM device by text messages to its own phone number. Listing goes straight to
 * sendCommand, while adding and deleting first ask for a number and check it. The command is then
 * put together from prefix, PIN and number, confirmed by the user and handed to the SMS service.
 * No step waits for a reply from the device.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConstants } from '../core/brand/app-constants';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { homeRecords } from '../core/homes/home-records';
import { shownRecord } from '../core/homes/shown-record';
import { pageParams } from '../core/pages/page-params';
import { SmsService } from '../core/transport/sms.service';
import { ActionButton } from '../ui/action-button';
import { askText } from '../ui/prompts/ask-text';
import { PageHeader } from '../ui/page-header';

/**
 * Merges this page's parameters into the shared interface, which types what pageParams returns.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Id of the device's record. */
    ManageSmsAccessPage: { id: string };
  }
}

const { SMS_LIST_USERS_PREFIX, SMS_ADD_USER_PREFIX, SMS_DELETE_USER_PREFIX } = AppConstants;

/** Manages by SMS which phone numbers may control a device with a GSM connection. */
@Component({
  selector: 'page-manage-sms-access',
  imports: [ActionButton, IonContent, PageHeader, TranslatePipe],
  template: `
    <ui-page-header [title]="'ManageSmsAccessPage.title' | translate" />
    <ion-content class="narrow">
      <p>{{ 'ManageSmsAccessPage.needed' | translate }}</p>
      <p>{{ 'ManageSmsAccessPage.toList' | translate }}</p>
      <ui-action-button
        kind="secondary"
        [label]="'ManageSmsAccessPage.list' | translate"
        (click)="listUsers()"
      />
      <p>{{ 'ManageSmsAccessPage.toAdd' | translate }}</p>
      <ui-action-button [label]="'ManageSmsAccessPage.add' | translate" (click)="addUser()" />
      <p>{{ 'ManageSmsAccessPage.toDelete' | translate }}</p>
      <ui-action-button
        kind="danger"
        [label]="'ManageSmsAccessPage.delete' | translate"
        (click)="deleteUser()"
      />
    </ion-content>
  `,
  styles: `
    p {
      margin: var(--space-6) 0 var(--space-3);
      color: var(--text-quiet);

      &:first-child {
        margin-top: var(--space-2);
        color: var(--text);
      }
    }
  `,
})
export class ManageSmsAccessPage {
  private readonly params = pageParams('ManageSmsAccessPage');
  /**
   * The id is passed as a function, so it is read when needed and may still be undefined at
   * construction.
   */
  private readonly device = shownRecord('ManageSmsAccessPage', 'devices', () => this.params()?.id);
  private readonly confirm = confirmDialog();
  private readonly askText = askText();
  private readonly say = inject(Say);
  private readonly sms = inject(SmsService);

  constructor() {
    homeRecords(['devices'], 60_000);
  }

  /**
   * Needs no number, so the command consists of prefix and PIN only.
   */
  protected listUsers = () => this.sendCommand(SMS_LIST_USERS_PREFIX);
  protected addUser = () => this.askNumberAndSend(SMS_ADD_USER_PREFIX);
  protected deleteUser = () => this.askNumberAndSend(SMS_DELETE_USER_PREFIX);

  /** Asks until the number is valid or the user cancels. */
  private async askNumberAndSend(prefix: string): Promise<void> {
    const number = await this.askText({
      head: 'ManageSmsAccessPage.number',
      text: 'ManageSmsAccessPage.numberText',
      placeholder: 'ManageSmsAccessPage.placeholder',
      keyboard: 'numeric',
      ok: 'common.okay',
    });
    // Undefined means cancelled. An empty entry is not a cancellation: it fails the check below
    // and is asked for again.
    if (number === undefined) return;
    // Anything after the digits would become part of the command.
    if (/^[+-]?\d+$/.test(number)) return this.sendCommand(prefix, number);
    // Reached for letters, inner spaces and a trailing line break: "12 34" is refused, "+9812" is
    // not. One leading sign is allowed.
    this.say.toast('ManageSmsAccessPage.invalid');
    // Opens a new prompt by calling itself, which ends with a valid number or a cancellation.
    return this.askNumberAndSend(prefix);
  }

  private async sendCommand(prefix: string, ...values: string[]) {
    // Read at the moment of sending, so a record that was refreshed while the prompt was open is
    // the one that counts.
    const { phone_number = '', device_pin } = this.device()?.device_info ?? {};
    // Parts are separated by single spaces in a fixed order: ADD, 4321 and 98765 give "ADD 4321
    // 98765". This is why a number must not contain spaces.
    const text = [prefix, device_pin, ...values].join(' ');
    const question = {
      head: 'ManageSmsAccessPage.confirm',
      text: 'ManageSmsAccessPage.confirmText',
      ok: 'ManageSmsAccessPage.send',
    };
    // Declining ends the command without a message.
    if (await this.confirm(question)) await this.sendSms(phone_number, text);
  }

  private async sendSms(number: string, text: string) {
    try {
      await this.sms.sendSms(number, text);
      // Tells that the SMS service finished, not that the device carried out the command.
      this.say.alert('common.success', 'ManageSmsAccessPage.sent');
    } catch (failure) {
      // Object() turns null or undefined into an empty object, so reading the message cannot
      // throw. A missing or empty message falls back to the general text.
      const { message } = Object(failure) as { message?: string };
      this.say.alert('common.error', message || 'ManageSmsAccessPage.notSent');
    }
  }
}
