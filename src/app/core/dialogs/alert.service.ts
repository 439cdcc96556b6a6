import { Service } from '@angular/core';
import type { AlertButton, AlertInput } from '@ionic/angular';
import { later } from '../later';
import { overlays } from './overlays';

/** A dialog stays open when the handler of a button without the role "cancel" answers false. */
type Handler = () => unknown;

/** Shows the application's dialogs; what the user chose reaches the caller through the handlers. */
@Service()
export class AlertService {
  private readonly alerts = later(overlays.alert);
  private readonly told = new Set<string>();
  private opening: Promise<HTMLIonAlertElement> | undefined;

  /** What stands on the screen is not said again: a home that cannot be read fails in many requests. */
  async showAlert(head: string, sub: string): Promise<void> {
    const text = JSON.stringify([head, sub]);
    if (this.told.has(text)) return;
    this.told.add(text);
    const alert = await this.present(head, sub, ['Okay']);
    void alert.onDidDismiss().then(() => this.told.delete(text));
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

  /** Answers the shown dialog, on whose closing the caller may wait; a double tap opens only one. */
  showConfirmWithCustomButtons(head: string, sub: string, buttons: AlertButton[]) {
    return this.presentOnce(head, sub, buttons);
  }

  /**
   * A single choice answers its value alone, or nothing when none was made. Answers the shown dialog,
   * of which a double tap opens only one.
   */
  showPrompt<Values = Record<string, string>>(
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
    return this.presentOnce(head, sub, buttons, inputs);
  }

  private presentOnce(...dialog: Parameters<AlertService['present']>) {
    this.opening ??= this.present(...dialog).finally(() => (this.opening = undefined));
    return this.opening;
  }

  private async present(
    header: string,
    message: string,
    buttons: (AlertButton | string)[],
    inputs: AlertInput[] = [],
  ): Promise<HTMLIonAlertElement> {
    const alert = await (await this.alerts()).create({ header, message, buttons, inputs });
    await alert.present();
    return alert;
  }
}

/** Ionic would wait for a handler's promise before it closes the dialog. */
const answerOf =
  <Values extends unknown[]>(handler: (...values: Values) => unknown) =>
  (...values: Values) =>
    handler(...values) !== false;
