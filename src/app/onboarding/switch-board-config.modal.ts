/*
 * Guides the user through joining the device's access point and then opens the next step of the
 * setup. The instructions insert the access point's name and add reset advice for the device type,
 * in case the network is not found. The checkbox holds the user's own confirmation, which enables
 * the button to continue; no connection is tested here. The inputs for the device and its settings
 * are passed on unchanged to the next step.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { playCircle } from 'ionicons/icons';
import { brandNames } from '../core/brand/environment';
import { HelpService } from '../core/utils/help.service';
import { splitMarkedText } from '../core/language/text-pieces';
import { suspendOfflineScreen } from '../core/rest/cloud-connection';
import { Logo } from '../ui/logo';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupStep } from '../ui/setup/setup-step';
import { AccessPointDevice, NewDevice } from './new-device';
import { resetInstructions } from './reset-instructions';

/**
 * Dictionary keys in the order in which the user follows them. The template tracks the list by
 * these keys, so each may occur only once. Marked parts of the translated texts appear in bold.
 */
const steps = [
  'SwitchBoardConfigPage.noMobileData',
  'SwitchBoardConfigPage.settings',
  'SwitchBoardConfigPage.find',
  'SwitchBoardConfigPage.return',
];

/** Explains how to join the device's access point in the phone's settings. */
@Component({
  selector: 'page-switch-board-config',
  imports: [IonCheckbox, IonIcon, Logo, SetupFrame, TranslatePipe],
  template: `
    @let wifi = { name: device_details().wifi_hot_name };
    <ui-setup-frame
      [step]="step"
      [title]="'SwitchBoardConfigPage.title' | translate"
      [nextLabel]="'common.next' | translate"
      [canContinue]="proceed_next()"
      (next)="next()"
    >
      @if (configuration_video(); as video) {
        <button type="button" class="panel video" (click)="help.goToAnyUrl(video)">
          <ui-logo aria-hidden="true" />
          <span>{{ 'SwitchBoardConfigPage.video' | translate: { brand } }}</span>
          <ion-icon aria-hidden="true" [icon]="playCircle" />
        </button>
      }
      <h2>{{ 'SwitchBoardConfigPage.steps' | translate }}</h2>
      <ol>
        @for (text of steps; track text) {
          <li>
            @for (piece of splitMarkedText(text | translate: wifi); track $index) {
              @if (piece.tag) {
                <b>{{ piece.text }}</b>
              } @else {
                <span>{{ piece.text }}</span>
              }
            }
          </li>
        }
      </ol>
      <h2>{{ 'SwitchBoardConfigPage.notFound' | translate }}</h2>
      <p>{{ reset().text | translate: reset() }}</p>
      <ion-checkbox
        labelPlacement="end"
        justify="start"
        [checked]="proceed_next()"
        (ionChange)="proceed_next.set($event.detail.checked)"
      >
        {{ 'SwitchBoardConfigPage.connected' | translate: wifi }}
      </ion-checkbox>
    </ui-setup-frame>
  `,
  styleUrl: './switch-board-config.scss',
})
export class SwitchBoardConfigPage {
  readonly device_details = input.required<AccessPointDevice>();
  /** Undefined if a device of the home gets new settings. */
  readonly new_device = input.required<NewDevice | undefined>();
  readonly common = input.required<Record<string, 0 | 1>>();
  /**
   * An empty string hides the video button.
   */
  readonly configuration_video = input.required<string>();
  protected readonly step = new SetupStep();
  protected readonly playCircle = playCircle;
  protected readonly splitMarkedText = splitMarkedText;
  protected readonly steps = steps;
  /**
   * Set by the checkbox alone and starts as false, so the user cannot continue before confirming
   * the connection.
   */
  protected readonly proceed_next = signal(false);
  /**
   * Must be computed lazily: required inputs have no value while the class is constructed, and
   * reading them then throws an error. The template also passes the whole result as translation
   * parameters, which makes `count` available to the text.
   */
  protected readonly reset = computed(() =>
    resetInstructions(this.device_details().type_name, this.device_details().reset_pattern),
  );
  protected readonly help = inject(HelpService);
  protected readonly brand = brandNames().owner;

  constructor() {
    // On the device's access point, the phone is offline.
    suspendOfflineScreen();
  }

  /**
   * The next page is loaded on demand. Its inputs are read after the import has finished, so they
   * have the values of that moment. An undefined `new_device` is passed on as it is and still
   * means that a device of the home gets new settings.
   */
  protected async next() {
    const { Configure2SwitchBoardPage } = await import('./configure2-switch-board.modal');
    await this.step.openNext(Configure2SwitchBoardPage, {
      device_details: this.device_details(),
      new_device: this.new_device(),
      common: this.common(),
    });
  }
}
