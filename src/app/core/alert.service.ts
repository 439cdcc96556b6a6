import { inject, Service } from '@angular/core';
import { AlertButton, AlertController, AlertInput } from '@ionic/angular';

/** A dialog stays open when the handler of a button without the role "cancel" answers false. */
type Handler = () => unknown;

/** Shows the application's dialogs; what the user chose reaches the caller through the handlers. */
@Service()
export class AlertService {
  private readonly alerts = inject(AlertController);

  async showAlert(head: string, sub: string): Promise<void> {
    await this.present(head, sub, ['Okay']);
  }

  /** Completes when the dialog has closed; a tap outside it counts as the cancel button. */
  async showConfirm(
    head: string,
    sub: string,
    cancelText: string,
    okText: string,
    onCancel: Handler,
    onOk: Handler,
    onDismissed?: Handler,
  ): Promise<void> {
    const alert = await this.present(head, sub, [
      { text: cancelText, role: 'cancel', handler: answerOf(onCancel) },
      { text: okText, handler: answerOf(onOk) },
    ]);
    await alert.onDidDismiss();
    await onDismissed?.();
  }

  /** Answers the shown dialog, on whose closing the caller may wait. */
  showConfirmWithCustomButtons(head: string, sub: string, buttons: AlertButton[]) {
    return this.present(head, sub, buttons);
  }

  /** A single choice answers its value alone, or nothing when none was made. Answers the shown dialog. */
  async showPrompt<Values = Record<string, string>>(
    head: string,
    sub: string,
    inputs: AlertInput[],
    leftText: string,
    onLeft: (values: Values) => unknown,
    rightText: string,
    onRight: (values: Values) => unknown,
  ): Promise<HTMLIonAlertElement> {
    const buttons = [
      { text: leftText, handler: answerOf(onLeft) },
      { text: rightText, handler: answerOf(onRight) },
    ];
    return this.present(head, sub, buttons, inputs);
  }

  private async present(
    header: string,
    message: string,
    buttons: (AlertButton | string)[],
    inputs: AlertInput[] = [],
  ): Promise<HTMLIonAlertElement> {
    const alert = await this.alerts.create({ header, message, buttons, inputs });
    await alert.present();
    return alert;
  }
}

/** Ionic would wait for a handler's promise before it closes the dialog. */
const answerOf =
  <Values extends unknown[]>(handler: (...values: Values) => unknown) =>
  (...values: Values) =>
    handler(...values) !== false;
