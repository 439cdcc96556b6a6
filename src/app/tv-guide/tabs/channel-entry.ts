import { Component, inject, input } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { getChannelThumbnailLink } from '../../core/utils/channels';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { watchChannel } from '../set-top-box/watch-channel';
import { channelOpener } from '../channel/channel-opener';
import { categoryLabel } from '../programme/category-label';
import { ChannelsState } from './channels-state';
import { GuideState } from './guide-state';

/** A channel in a list of the guide: opens what it shows, switches the box to it, makes it a favourite. */
@Component({
  selector: 'guide-channel-entry',
  imports: [IonSpinner, TranslatePipe],
  template: `
    @let named = { name: name() };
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
      [attr.aria-label]="'ChannelEntry.watch' | translate: named"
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
      [attr.aria-label]="'ChannelEntry.favourite' | translate: named"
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
  /** The programme that is on. */
  readonly currentProgramme = input<string>();
  /** What the cloud calls its kind. */
  readonly type = input<string>();

  protected readonly favouriteToggle = inject(ChannelsState).favouriteToggle;
  protected readonly box = inject(GuideState).box;
  private readonly say = inject(Say);
  private readonly openChannel = channelOpener();
  private readonly watchChannel = watchChannel();

  protected logo = () => getChannelThumbnailLink(this.name());

  protected details() {
    const number = this.box.numberOf(this.channel()) ?? this.say.translate('EpgMainPage.unknown');
    return [number, this.say.translate(categoryLabel(this.type()))].filter(Boolean).join(' | ');
  }

  protected open() {
    const [channelid, channel_name, thumbnail] = [this.channel(), this.name(), this.logo()];
    void this.openChannel({ channelid, channel_name, thumbnail }, this.box);
  }

  protected readonly watch = exclusiveAction(() => this.watchChannel(this.box, this.channel()));
}
