import { effect, inject, Injector, Service } from '@angular/core';
import type { AlertButton, AlertInput } from '@ionic/angular';
import { TranslateService } from '@ngx-translate/core';
import { lazyInject } from '../lazy-inject';
import { taskQueue } from '../task-queue';
import { overlayControllers } from './overlays';
import { ignoreSecondTaps } from './ignore-second-taps';

/** The dialog stays open when the handler returns false, except for buttons with the role "cancel". */
type Handler = () => unknown;

interface Button extends Omit<AlertButton, 'handler'> {
  handler?: (values: never) => unknown;
}

/** Resolves to undefined when the question was no longer needed. */
type OpenedAlert = Promise<HTMLIonAlertElement | undefined>;

/**
 * Shows dialogs and calls a handler for the user's choice. Questions appear one after another; the same
 * question is not asked twice at the same time.
 */
@Service()
export class AlertService {
  private readonly alerts = lazyInject(overlayControllers.alert);
  private readonly injector = inject(Injector);
  private readonly translate = inject(TranslateService);
  private readonly shownAlerts = new Set<string>();
  private readonly openQuestions = new Map<string, OpenedAlert>();
  private readonly runQuestion = taskQueue();

  constructor() {
    ignoreSecondTaps();
  }

  /** Does nothing while the same alert is shown: one cause often makes many requests fail. */
  async showAlert(head: string, sub: string): Promise<void> {
    const text = JSON.stringify([head, sub]);
    if (this.shownAlerts.has(text)) return;
    this.shownAlerts.add(text);
    const alert = await this.create(head, sub, [
      { text: this.translate.instant('common.okay') as string },
    ]);
    void alert.onDidDismiss().then(() => this.shownAlerts.delete(text));
    await alert.present();
  }

  /** Does not wait for open questions. */
  async showImmediately(
    head: string,
    sub: string,
    buttons: AlertButton[],
  ): Promise<HTMLIonAlertElement> {
    const alert = await this.create(head, sub, buttons);
    await alert.present();
    return alert;
  }

  /**
   * Resolves when the dialog has closed; a tap outside it counts as the cancel button. The dialog is
   * closed or not shown at all when `isWanted` returns false.
   */
  async showConfirm(
    head: string,
    sub: string,
    cancelText: string,
    okText: string,
    onCancel: Handler,
    onOk: Handler,
    onDismissed?: Handler,
    isWanted?: () => boolean,
  ): Promise<void> {
    const buttons = [
      { text: cancelText, role: 'cancel', handler: onCancel },
      { text: okText, handler: onOk },
    ];
    const alert = await this.queueQuestion(head, sub, buttons, [], isWanted);
    await alert?.onDidDismiss();
    await onDismissed?.();
  }

  /** Resolves when the dialog is shown. */
  showConfirmWithCustomButtons(head: string, sub: string, buttons: AlertButton[]) {
    return this.queueQuestion(head, sub, buttons) as Promise<HTMLIonAlertElement>;
  }

  /**
   * Resolves when the dialog is shown. The handlers get the values of all fields, or of a radio group its
   * one value.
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
      { text: leftText, handler: onLeft },
      { text: rightText, handler: onRight },
    ];
    return this.queueQuestion(head, sub, buttons, inputs) as Promise<HTMLIonAlertElement>;
  }

  private queueQuestion(
    head: string,
    sub: string,
    buttons: Button[],
    inputs: AlertInput[] = [],
    isWanted = () => true,
  ): OpenedAlert {
    const labels = [...buttons.map(({ text }) => text), ...inputs.map(({ label }) => label)];
    const text = JSON.stringify([head, sub, ...labels]);
    const openQuestion = this.openQuestions.get(text);
    if (openQuestion) return openQuestion;

    const shown = Promise.withResolvers<HTMLIonAlertElement | undefined>();
    this.openQuestions.set(text, shown.promise);
    let isAnswered = false;
    const withAnswerHandling = (button: Button): AlertButton => ({
      ...button,
      handler: (values) => {
        // A second tap while the dialog is closing.
        if (isAnswered) return false;
        isAnswered = true;
        // Before the handler, which may ask the same question again.
        this.openQuestions.delete(text);
        // Never returns the handler's promise: Ionic would keep the dialog open until it resolves.
        if (button.handler?.(values as never) !== false || button.role === 'cancel') return true;
        this.openQuestions.set(text, shown.promise);
        isAnswered = false;
        return false;
      },
    });
    void this.runQuestion(async () => {
      try {
        const alert = isWanted()
          ? await this.create(head, sub, buttons.map(withAnswerHandling), inputs, 'question')
          : undefined;
        const closed = alert?.onDidDismiss();
        if (alert) await this.presentWhileWanted(alert, isWanted);
        shown.resolve(alert);
        await closed;
      } catch (error) {
        shown.reject(error);
      }
      if (!isAnswered) this.openQuestions.delete(text);
    });
    return shown.promise;
  }

  private async presentWhileWanted(alert: HTMLIonAlertElement, isWanted: () => boolean) {
    const presented = alert.present();
    const dismissIfUnwanted = () =>
      isWanted() || void presented.then(() => alert.dismiss(null, 'cancel'));
    const watch = effect(dismissIfUnwanted, { injector: this.injector });
    void alert.onDidDismiss().then(() => watch.destroy());
    await presented;
  }

  private async create(
    header: string,
    message: string,
    buttons: AlertButton[],
    inputs: AlertInput[] = [],
    cssClass = '',
  ): Promise<HTMLIonAlertElement> {
    return (await this.alerts()).create({ header, message, buttons, inputs, cssClass });
  }
}
