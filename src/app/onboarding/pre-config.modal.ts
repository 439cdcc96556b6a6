import { Component, computed, DestroyRef, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { bulb } from 'ionicons/icons';
import { AppConstants } from '../core/brand/app-constants';
import { Say } from '../core/dialogs/say.service';
import { ActionButton } from '../ui/action-button';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupStep } from '../ui/setup/setup-step';
import { SetupView } from '../ui/setup/setup-view';
import { ChosenType } from './new-device';
import { resetInstructions } from './reset-instructions';

const { DEVICE_TYPE_AFTER_RESET_PATTERN_TYPES: AFTER, THIRD_PARTY_DEVICE_TYPES } = AppConstants;
const flipMs = 1000;
const flipCount = 11;

/** Explains how to reset a device, and asks whether it is ready for its network. */
@Component({
  selector: 'app-pre-config',
  imports: [ActionButton, IonButton, IonIcon, SetupFrame, SetupView, TranslatePipe],
  template: `
    <ui-setup-frame
      [step]="step"
      [title]="'PreConfigPage.title' | translate"
      [cancel]="isReset() ? goBack : true"
      [nextLabel]="isReset() ? '' : ('common.next' | translate)"
      (next)="isReset.set(true)"
    >
      @if (isReset()) {
        @let ready = readyIndicator();
        <ui-setup-view
          [heading]="ready.question | translate: ready"
          [text]="ready.text | translate"
        >
          @if (ready.lamp; as lamp) {
            <ion-icon drawing class="blinking" aria-hidden="true" [class]="lamp" [icon]="bulb" />
          }
          <ui-action-button [label]="'common.yes' | translate" (click)="goToFlashMode()" />
          <ui-action-button
            kind="secondary"
            [label]="'PreConfigPage.noBlink' | translate"
            (click)="couldNotReset()"
          />
        </ui-setup-view>
      } @else {
        @let reset = resetInstructions();
        <ui-setup-view
          [heading]="reset.head | translate: reset"
          [text]="reset.text | translate: reset"
        >
          @if (reset.drawing === 'switch') {
            <div drawing class="switch" aria-hidden="true" [class.on]="!isFlipped()">
              <ion-icon [icon]="bulb" />
              <span
                ><b>{{ 'PreConfigPage.off' | translate }}</b
                ><b>{{ 'PreConfigPage.on' | translate }}</b></span
              >
            </div>
          } @else if (reset.drawing === 'button') {
            <img
              drawing
              class="drawing"
              src="assets/img/setup/press.svg"
              width="180"
              height="150"
              alt=""
            />
          }
          @if (standardFlag()) {
            <ion-button fill="clear" (click)="goToStandardMode()">
              {{ 'PreConfigPage.standard' | translate }}
            </ion-button>
          }
        </ui-setup-view>
      }
    </ui-setup-frame>
  `,
  styleUrl: './pre-config.scss',
})
export class PreConfigPage {
  readonly type_details = input.required<ChosenType>();
  protected readonly step = new SetupStep();
  protected readonly bulb = bulb;
  protected readonly isReset = signal(false);
  protected readonly isFlipped = signal(true);
  /** Third-party devices only support the broadcast. */
  protected readonly standardFlag = computed(() => !this.type_details().third_party_device_type);
  private readonly say = inject(Say);
  private timer: ReturnType<typeof setInterval> | undefined;

  protected readonly resetInstructions = computed(() =>
    resetInstructions(this.type_details().identifier, this.pattern()),
  );

  protected readonly readyIndicator = computed(() => {
    const { after_factoryset_pattern_smart_config: after, factoryset_pattern_meta } =
      this.pattern();
    const count = factoryset_pattern_meta?.smart_config_indicator_count || 3;
    const text = 'PreConfigPage.tryAgain';
    if (after === AFTER.BLINK_LIGHT)
      return { lamp: 'light', question: 'PreConfigPage.didBlink', count, text };
    if (after === AFTER.BLINK_INDICATION_LIGHT)
      return { lamp: 'indicator', question: 'PreConfigPage.isBlinking', text };
    return { question: 'PreConfigPage.isReady', text };
  });

  constructor() {
    inject(DestroyRef).onDestroy(() => clearInterval(this.timer));
  }

  ionViewWillEnter = () => this.startToggling();

  /** Animates the switch for a while. */
  private startToggling() {
    clearInterval(this.timer);
    let bulb_counter = 0;
    this.timer = setInterval(() => {
      this.isFlipped.update((flipped) => !flipped);
      if (++bulb_counter === flipCount) clearInterval(this.timer);
    }, flipMs);
  }

  protected readonly goBack = () => this.isReset.set(false);

  protected async goToFlashMode() {
    const { FlashModeOnePage } = await import('./flash-mode-one.modal');
    void this.step.openNext(FlashModeOnePage, { device_details: this.type_details() });
  }

  protected async goToStandardMode() {
    const { CreatesboardPage } = await import('./createsboard.modal');
    void this.step.openNext(CreatesboardPage, { type_details: this.type_details() });
  }

  protected couldNotReset() {
    if (this.type_details().third_party_device_type !== THIRD_PARTY_DEVICE_TYPES.Ty)
      return this.goToStandardMode();
    this.goBack();
    return this.say.alert('PreConfigPage.again');
  }

  private pattern = () => this.type_details().base_device_type?.reset_pattern ?? {};
}
