/*
 * Shows one channel as a row with three actions: open the channel, tune the box to it, or toggle
 * it as a favourite. The parent passes in the id and the texts, while the box comes from
 * GuideState and the favourites from ChannelsState. Neither service is provided automatically, so
 * an ancestor has to provide them, and rows below that ancestor share the same box and favourites.
 */
import { Component, inject, input } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { getChannelThumbnailLink } from '../../core/utils/channels';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { SetTopBoxTuner } from '../set-top-box/set-top-box-tuner';
import { channelOpener } from '../channel/channel-opener';
import { categoryLabel } from '../programme/category-label';
import { ChannelsState } from './channels-state';
import { GuideState } from './guide-state';

/** A channel in a list, with buttons to watch it and to make it a favourite. */
@Component({
  selector: 'guide-channel-entry',
  imports: [IonSpinner, TranslatePipe],
  template: `
    @let textValues = { name: name() };
    <button type="button" class="about" (click)="open()">
      <img
        #picture
        alt=""
        loading="lazy"
        height="52"
        [src]="logo()"
        (error)="picture.style.visibility = 'hidden'"
      />
      <span>
        <b dir="auto">{{ name() }}</b>
        @if (currentProgramme()) {
          <small dir="auto">{{ currentProgramme() }}</small>
        }
        <small dir="auto">{{ details() }}</small>
      </span>
    </button>
    <button
      type="button"
      class="key disc"
      [attr.aria-label]="'ChannelEntry.watch' | translate: textValues"
      (click)="watch()"
    >
      @if (watch.busy()) {
        <ion-spinner name="dots" />
      } @else {
        <i class="glyph" style="--glyph: var(--glyph-play)"></i>
      }
    </button>
    <button
      type="button"
      class="key"
      [attr.aria-label]="'ChannelEntry.favourite' | translate: textValues"
      [attr.aria-pressed]="favouriteToggle.isFavourite(channel())"
      [disabled]="!favouriteToggle.isLoaded()"
      (click)="favouriteToggle.toggle(channel())"
    >
      <i
        class="glyph"
        [style.--glyph]="
          favouriteToggle.isFavourite(channel())
            ? 'var(--glyph-heart)'
            : 'var(--glyph-heart-outline)'
        "
      ></i>
    </button>
  `,
  styleUrl: '../programme/entry.scss',
})
export class ChannelEntry {
  /** The guide's id of the channel. */
  readonly channel = input.required<string>();
  readonly name = input.required<string>();
  /** The title of the current programme. */
  readonly currentProgramme = input<string>();
  /** The cloud's name for the type of channel. */
  readonly type = input<string>();

  /**
   * Shared by the rows, so a channel that appears in two lists has one favourite state. The
   * template keeps the heart disabled until isLoaded() is true.
   */
  protected readonly favouriteToggle = inject(ChannelsState).favouriteToggle;
  protected readonly box = inject(GuideState).box;
  private readonly say = inject(Say);
  private readonly openChannel = channelOpener();
  private readonly tuner = inject(SetTopBoxTuner);

  /**
   * The link is derived from the channel's name, not its id, so a wrong name also costs the row
   * its picture.
   */
  protected logo = () => getChannelThumbnailLink(this.name());

  protected details() {
    const number = this.box.numberOf(this.channel()) ?? this.say.translate('EpgMainPage.unknown');
    // Empty parts are dropped together with their separator: number 12 with the label 'News' reads
    // '12 | News', and with an empty label just '12'.
    return [number, this.say.translate(categoryLabel(this.type()))].filter(Boolean).join(' | ');
  }

  protected open() {
    const card = {
      channelid: this.channel(),
      channel_name: this.name(),
      thumbnail: this.logo(),
    };
    void this.openChannel(card, this.box);
  }

  /**
   * The inputs are read at the tap, inside the callback: a required input has no value yet while
   * the fields are initialised, and reading it then would throw.
   */
  protected readonly watch = exclusiveAction(() =>
    this.tuner.tuneToChannel(this.box, this.channel()),
  );
}
