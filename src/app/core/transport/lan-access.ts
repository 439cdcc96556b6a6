import { inject, Service } from '@angular/core';
import { LanPermission } from '../../platform/lan-permission/lan-permission';
import { AlertService } from '../dialogs/alert.service';
import { Say } from '../dialogs/say.service';

/** Asks for the phone's permission to reach devices on the LAN, and explains what fails without it. */
@Service()
export class LanAccess {
  private readonly alert = inject(AlertService);
  private readonly permission = inject(LanPermission);
  private readonly say = inject(Say);
  private isGranted = false;
  private question: Promise<void> | undefined;

  /** Asks at the first call. Rejects when the user has refused. */
  async ensure(): Promise<void> {
    if (this.isGranted) return;
    if ((await this.permission.state()) === 'prompt')
      await (this.question ??= this.ask().finally(() => (this.question = undefined)));
    this.isGranted = (await this.permission.state()) === 'granted';
    if (!this.isGranted) throw new Error('The user does not allow access to the LAN');
  }

  /** Tells the user that they have refused, and how to change it. Resolves to false if they have not. */
  async explainRefusal(): Promise<boolean> {
    if (this.isGranted || (await this.permission.state()) !== 'denied') return false;
    await this.alert.showConfirmWithCustomButtons(
      this.say.translate('common.unableToCommunicate'),
      this.say.translate('LanAccess.refused'),
      [
        { text: this.say.translate('common.cancel'), role: 'cancel' },
        {
          text: this.say.translate('common.openSettings'),
          handler: () => void this.permission.openSettings(),
        },
      ],
    );
    return true;
  }

  private async ask() {
    const alert = await this.alert.showConfirmWithCustomButtons(
      this.say.translate('LanAccess.why'),
      this.say.translate('LanAccess.whyText'),
      [{ text: this.say.translate('common.okay') }],
    );
    await alert.onDidDismiss();
    await this.permission.request();
  }
}
