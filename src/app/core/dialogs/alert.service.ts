import { effect, inject, Injector, Service } from '@angular/core';
import type { AlertButton, AlertInput } from '@ionic/angular';
import { TranslateService } from '@ngx-translate/core';
import { lazyInject } from '../lazy-inject';
import { overlayControllers } from './overlays';
import { ignoreSecondTaps } from './ignore-second-taps';

/** A dialog stays open when the handler of a button without the role "cancel" answers false. */
type Handler = () => unknown;

interface Button extends Omit<AlertButton, 'handler'> {
  handler?: (values: never) => unknown;
}

/** Nothing when the question was no longer wanted. */
type OpenedAlert = Promise<HTMLIonAlertElement | undefined>;

/**
 * Shows the application's dialogs; what the user chose reaches the caller through the handlers.
 * Questions come one after the other, and a question that is asked again before it is answered, as
 * by a double tap, is one.
 */
@Service()
export class AlertService {
  private readonly alerts = lazyInject(overlayControllers.alert);
  private readonly injector = inject(Injector);
  private readonly translate = inject(TranslateService);
  private readonly shownAlerts = new Set<string>();
  private readonly openQuestions = new Map<string, OpenedAlert>();
  private lastQuestion: Promise<unknown> = Promise.resolve();

  constructor() {
    ignoreSecondTaps();
  }

  /** What stands on the screen is not said again: a home that cannot be read fails in many requests. */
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

  /** Over whatever stands there, for what cannot wait for its turn. */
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
   * Completes when the dialog has closed; a tap outside it counts as the cancel button. It asks only when,
   * and as long as, `isWanted`.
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

  /** Answers the shown dialog, on whose closing the caller may wait. */
  showConfirmWithCustomButtons(head: string, sub: string, buttons: AlertButton[]) {
    return this.queueQuestion(head, sub, buttons) as Promise<HTMLIonAlertElement>;
  }

  /** A single choice answers its value alone, or nothing when none was made. Answers the shown dialog. */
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
    const known = this.openQuestions.get(text);
    if (known) return known;

    let isAnswered = false;
    const hear = (button: Button): AlertButton => ({
      ...button,
      handler: (values) => {
        // The second of two taps, while the dialog closes.
        if (isAnswered) return false;
        // The answer may lead to the same question.
        isAnswered = this.openQuestions.delete(text);
        // Ionic would wait for a handler's promise before it closes the dialog.
        if (button.handler?.(values as never) !== false || button.role === 'cancel') return true;
        this.openQuestions.set(text, shown);
        return (isAnswered = false);
      },
    });
    let closed: Promise<unknown> | undefined;
    const shown = this.lastQuestion.then(async () => {
      if (!isWanted()) return undefined;
      const alert = await this.create(head, sub, buttons.map(hear), inputs, 'question');
      closed = alert.onDidDismiss();
      const presented = alert.present();
      const leave = () => isWanted() || void presented.then(() => alert.dismiss(null, 'cancel'));
      const watch = effect(leave, { injector: this.injector });
      void closed.then(() => watch.destroy());
      await presented;
      return alert;
    });
    this.openQuestions.set(text, shown);
    this.lastQuestion = shown
      .then(
        () => closed,
        () => undefined,
      )
      .then(() => isAnswered || this.openQuestions.delete(text));
    return shown;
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
