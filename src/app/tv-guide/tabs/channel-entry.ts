import { Component, inject, input, signal } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { getChannelThumbnailLink } from '../../core/help/channels';
import { ChannelsState } from './channels-state';
import { watchChannel } from '../box/watch-channel';
import { GuideState } from './guide-state';
import { TvGuideModals } from '../tv-guide.modals';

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
        @for (line of lines(); track $index) {
          <small dir="auto">{{ line }}</small>
        }
      </span>
    </button>
    <button
      type="button"
      class="key disc"
      [attr.aria-label]="'ChannelEntry.watch' | translate: named"
      (click)="watch()"
    >
      @if (isTuning()) {
        <ion-spinner name="dots" />
      } @else {
        <i class="glyph" style="--glyph: var(--glyph-play)"></i>
      }
    </button>
    <button
      type="button"
      class="key"
      [attr.aria-label]="'ChannelEntry.favourite' | translate: named"
      [attr.aria-pressed]="hearts.isOn(channel())"
      [disabled]="!hearts.isKnown()"
      (click)="hearts.toggle(channel())"
    >
      <i
        class="glyph"
        [style.--glyph]="
          hearts.isOn(channel()) ? 'var(--glyph-heart)' : 'var(--glyph-heart-outline)'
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
  readonly lines = input<readonly (string | undefined)[]>([]);

  protected readonly hearts = inject(ChannelsState).hearts;
  private readonly box = inject(GuideState).box;
  private readonly modals = inject(TvGuideModals);
  private readonly tune = watchChannel();
  protected readonly isTuning = signal(false);

  protected logo = () => getChannelThumbnailLink(this.name());

  protected open() {
    const [channelid, channel_name, thumbnail] = [this.channel(), this.name(), this.logo()];
    void this.modals.openChannelPrograms({ channelid, channel_name, thumbnail }, this.box);
  }

  protected async watch() {
    if (this.isTuning()) return;
    this.isTuning.set(true);
    await this.tune(this.box, this.channel()).finally(() => this.isTuning.set(false));
  }
}
