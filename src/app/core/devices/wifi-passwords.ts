import { inject, Service } from '@angular/core';
import type { AlertInput } from '@ionic/angular';
import { confirmDialog } from '../dialogs/confirm-dialog';
import { promptDialog } from '../dialogs/prompt-dialog';
import { Say } from '../dialogs/say.service';
import { Secrets } from '../storage/secrets';

/** Stores, asks for and checks the Wi-Fi passwords that are sent to devices. */
@Service()
export class WifiPasswords {
  private readonly ask = confirmDialog();
  private readonly prompt = promptDialog();
  private readonly say = inject(Say);
  private readonly secrets = inject(Secrets);

  /** The password with which a device has joined the network; empty for open or unknown networks. */
  getSaved(ssid: string): string {
    const passwords = this.secrets.get('wirelessfidelity') ?? {};
    return Object.hasOwn(passwords, ssid) ? passwords[ssid]! : '';
  }

  /** Call when a device has joined with it: until then it may be mistyped. */
  save(ssid: string, password: string) {
    const passwords = this.secrets.get('wirelessfidelity');
    this.secrets.set('wirelessfidelity', { ...passwords, [ssid]: password });
  }

  remove(ssid: string) {
    const { [ssid]: _, ...others } = this.secrets.get('wirelessfidelity') ?? {};
    this.secrets.set('wirelessfidelity', others);
  }

  /** Asks the user for a password. Undefined if they cancel. */
  async promptFor(value: string): Promise<string | undefined> {
    const typed = await this.prompt<{ password: string }>(
      { head: 'WifiPasswords.password', text: 'WifiPasswords.passwordText', ok: 'common.okay' },
      [this.passwordField(value)],
    );
    return typed?.values.password;
  }

  /** The password field for a dialog. */
  passwordField = (value = ''): AlertInput => ({
    name: 'password',
    type: 'password',
    placeholder: this.say.translate('WifiPasswords.password'),
    value,
  });

  /**
   * Removes spaces around the password. If it cannot be used, tells the user and returns undefined.
   */
  trimAndCheck(typed: string): string | undefined {
    const password = typed.trim();
    if (typed && !password) this.say.alert('WifiPasswords.empty', 'WifiPasswords.emptyText');
    else if (this.checkCharacters(password)) return password;
    return undefined;
  }

  /**
   * Checks that devices can store the password, which takes one byte per character. Otherwise tells
   * the user.
   */
  checkCharacters(password: string): boolean {
    const isValid = [...password].every((letter) => letter <= '\xff');
    if (!isValid) this.say.alert('WifiPasswords.letters', 'WifiPasswords.lettersText');
    return isValid;
  }

  /** Asks the user to check the password, as it can only be verified by the device. */
  confirm = () =>
    this.ask({
      head: 'WifiPasswords.confirm',
      text: 'WifiPasswords.confirmText',
      ok: 'WifiPasswords.isRight',
    });
}
