/*
 * Collects typed digits in `typed` and hands the number to the tuner when the user presses go or
 * the channel's logo. With each change the number is looked up in the box's channel ids, and the
 * id in the channel names, so the logo shows once the number matches a channel. `wasSent` ties
 * sending to typing: a sent number stays on display until the tuner answers, yet the next digit
 * replaces it.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { backspaceOutline, bookOutline, tvOutline } from 'ionicons/icons';
import { modalOpener } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { getChannelThumbnailLink } from '../../core/utils/channels';
import { ModalHeader } from '../../ui/modal-header';
import { RemoteKey } from '../../ui/remote/remote-key';
import { RemoteLayout, RemoteRow } from '../../ui/remote/remote-layout';
import { ChannelListPage } from './channel-list.modal';
import { SetTopBox } from './set-top-box';
import { SetTopBoxTuner } from './set-top-box-tuner';
import { FallbackImage } from './fallback-image';
import { mapChannelNames } from './provider-channels';

/**
 * A further digit is refused, not shifted in: with 1234 being typed, pressing 5 leaves 1234.
 */
const maxDigits = 4;

/** Tunes the set-top box to a typed channel number. */
@Component({
  selector: 'page-num-pad',
  providers: [SetTopBoxTuner],
  imports: [
    IonButton,
    IonContent,
    IonIcon,
    ModalHeader,
    FallbackImage,
    RemoteLayout,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'NumPadPage.title' | translate" [result]="0">
      <ion-button [attr.aria-label]="'ChannelListPage.title' | translate" (click)="openList()">
        <ion-icon slot="icon-only" aria-hidden="true" [icon]="bookOutline" />
      </ion-button>
    </ui-modal-header>
    <ion-content class="narrow">
      <div class="display">
        @if (channelName(); as name) {
          <button type="button" [attr.aria-label]="name" (click)="go()">
            <guide-fallback-image [url]="logoOf(name)" [fallbackIcon]="tvOutline" />
          </button>
        }
        <output [class.rejected]="isRejected()" (animationend)="isRejected.set(false)">{{
          typed()
        }}</output>
      </div>
      <ui-remote-layout [rows]="rows" />
    </ion-content>
  `,
  styles: `
    /* Stays visible while the keys scroll. */
    .display {
      position: sticky;
      inset-block-start: 0;
      z-index: 1;
      display: flex;
      align-items: center;
      min-height: 88px;
      margin-bottom: var(--space-4);
      padding: var(--space-3) var(--space-4);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
    }
    button {
      padding: 0;
      border-radius: 16px;
      background: none;
    }
    guide-fallback-image {
      width: 64px;
      height: 64px;
    }
    output {
      margin-inline-start: auto;
      font: var(--type-number);
      font-size: 48px;
      font-variant-numeric: tabular-nums;
    }
    .rejected {
      animation: shake 600ms;
    }
    @keyframes shake {
      20%,
      60% {
        transform: translateX(-8px);
      }
      40%,
      80% {
        transform: translateX(8px);
      }
    }
  `,
})
export class NumPadPage {
  readonly box = input.required<SetTopBox>();
  private readonly say = inject(Say);
  /**
   * Provided by this component, so the tuner's guard against sending a number twice covers this
   * pad only.
   */
  private readonly tuner = inject(SetTopBoxTuner);
  private readonly open = modalOpener();
  protected readonly bookOutline = bookOutline;
  protected readonly tvOutline = tvOutline;
  protected readonly logoOf = getChannelThumbnailLink;

  /**
   * Kept as text, so a leading zero is not lost; empty means that there is nothing to send.
   */
  protected readonly typed = signal('');
  /** The displayed number was sent: the next digit starts a new one. */
  private wasSent = false;
  /** Set when a digit exceeds the maximum. */
  protected readonly isRejected = signal(false);
  /**
   * Separate from `channelName`, so that the map is not built again for each digit.
   */
  private readonly channelNames = computed(() => mapChannelNames(this.box().channels));
  /** The name of the channel with the typed number. */
  protected readonly channelName = computed(
    () => this.channelNames()[this.box().channelIdsByNumber()[this.typed()] ?? ''],
  );

  protected readonly rows: RemoteRow[] = [
    ...['123', '456', '789'].map((digits) => Array.from(digits, (digit) => this.digitKey(digit))),
    [
      { label: 'NumPadPage.go', press: () => this.go() },
      this.digitKey('0'),
      {
        label: 'NumPadPage.backspace',
        icon: backspaceOutline,
        // Passing through `setTyped` makes a sent number editable again: after 105 was sent,
        // backspace and 7 give 107.
        press: () => this.setTyped(this.typed().slice(0, -1)),
      },
    ],
  ];

  private digitKey(digit: string): RemoteKey {
    const press = () => {
      // After 105 was sent, pressing 7 shows 7 and not 1057.
      const digits = this.wasSent ? '' : this.typed();
      const isFull = digits.length >= maxDigits;
      // An accepted digit also ends a shake that is still running.
      this.isRejected.set(isFull);
      if (!isFull) this.setTyped(digits + digit);
    };
    return { label: digit, press };
  }

  /**
   * Any edit by a key makes the number unsent, so later digits are appended to it.
   */
  private setTyped(digits: string) {
    this.wasSent = false;
    this.typed.set(digits);
  }

  protected async go() {
    // Kept in a constant because the user can go on typing while the tuner works.
    const number = this.typed();
    if (!number) return;
    // Must come before the wait, so that a digit pressed meanwhile starts a new number.
    this.wasSent = true;
    // The tuner has told the user why if it could not send. The number stays on display, and the
    // next digit replaces it.
    if (!(await this.tuner.tuneToNumber(this.box(), number))) return;
    this.say.topToast('NumPadPage.playing', { number });
    // Comparing the text alone is not enough: if the user types 12 again while 12 is being sent,
    // the text is equal, but `wasSent` is false and the new entry is kept.
    if (this.wasSent && this.typed() === number) this.typed.set('');
  }

  protected openList = () =>
    this.open({ component: ChannelListPage, componentProps: { box: this.box() } });
}
