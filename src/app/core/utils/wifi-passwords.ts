import { inject, Service } from '@angular/core';
import type { AlertInput } from '@ionic/angular';
import { confirmDialog } from '../dialogs/confirm-dialog';
import { promptDialog } from '../dialogs/prompt-dialog';
import { Say } from '../dialogs/say.service';
import { Secrets } from '../storage/secrets';

/** The passwords of the Wi-Fi networks that devices are to join, on whichever road they are told. */
@Service()
export class WifiPasswords {
  private readonly ask = confirmDialog();
  private readonly prompt = promptDialog();
  private readonly say = inject(Say);
  private readonly secrets = inject(Secrets);

  /** The one that was last given for a network; an open network's is empty. */
  getSaved(ssid: string): string {
    const passwords = this.secrets.get('wirelessfidelity') ?? {};
    return Object.hasOwn(passwords, ssid) ? passwords[ssid]! : '';
  }

  save(ssid: string, password: string) {
    const passwords = this.secrets.get('wirelessfidelity');
    this.secrets.set('wirelessfidelity', { ...passwords, [ssid]: password });
  }

  /** What the user types for a network that he has chosen; nothing when he thought better of it. */
  async promptFor(value: string): Promise<string | undefined> {
    const typed = await this.prompt<{ password: string }>(
      { head: 'WifiPasswords.password', text: 'WifiPasswords.passwordText', ok: 'common.okay' },
      [this.passwordField(value)],
    );
    return typed?.values.password;
  }

  /** The field of a dialog in which a password is typed. */
  passwordField = (value = ''): AlertInput => ({
    name: 'password',
    type: 'password',
    placeholder: this.say.translate('WifiPasswords.password'),
    value,
  });

  /** The password without the blanks around it; nothing when the user had to be told that it is none. */
  trimAndCheck(typed: string): string | undefined {
    const password = typed.trim();
    if (typed && !password) this.say.alert('WifiPasswords.empty', 'WifiPasswords.emptyText');
    else if (this.checkCharacters(password)) return password;
    return undefined;
  }

  /** Whether devices can take a password, each letter of which is one byte to them; else the user is told. */
  checkCharacters(password: string): boolean {
    const isValid = [...password].every((letter) => letter <= '\xff');
    if (!isValid) this.say.alert('WifiPasswords.letters', 'WifiPasswords.lettersText');
    return isValid;
  }

  /** Nobody can tell whether a password is right before the device has tried it. */
  confirm = (agreed: () => unknown) =>
    this.ask(
      {
        head: 'WifiPasswords.confirm',
        text: 'WifiPasswords.confirmText',
        ok: 'WifiPasswords.isRight',
      },
      agreed,
    );
}
