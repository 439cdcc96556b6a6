/*
 * Offers the provider's channels as a searchable list from which the set-top box can be tuned. The
 * channels and numbers of the box are combined into allChannels, which is then filtered by the
 * search text and drawn in portions as the user scrolls. A tap passes the channel's number to the
 * tuner, and a toast confirms it if that worked.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { searchOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { scrollRows, ListEnd } from '../../ui/scroll-rows';
import { Field } from '../../ui/field';
import { ModalHeader } from '../../ui/modal-header';
import { Row } from '../../ui/row';
import { SetTopBox } from './set-top-box';
import { SetTopBoxTuner } from './set-top-box-tuner';
import { filterChannels, ProviderChannel, listProviderChannels } from './provider-channels';

/** Lists the provider's channels by number; a tap tunes the set-top box and keeps the list open. */
@Component({
  selector: 'page-channel-list',
  providers: [SetTopBoxTuner],
  imports: [Field, IonContent, IonList, ListEnd, ModalHeader, Row, TranslatePipe],
  template: `
    <ui-modal-header [title]="'ChannelListPage.title' | translate" [result]="0" />
    <ion-content class="narrow">
      <ui-field
        enterKeyHint="done"
        [icon]="searchOutline"
        [label]="'ChannelListPage.search' | translate"
        [(value)]="searchText"
      />
      <ion-list>
        @for (channel of channels.rows(); track channel.number) {
          <ui-row
            opens="action"
            [label]="channel.name"
            [value]="channel.number"
            (click)="tune(channel)"
          />
        } @empty {
          <ui-row lines="none" [label]="'common.noData' | translate" />
        }
      </ion-list>
      @if (channels.hasMore()) {
        <ui-list-end (approached)="channels.renderMore()" />
      }
    </ion-content>
  `,
  styles: `
    ui-field {
      margin-bottom: var(--space-4);
    }
  `,
})
export class ChannelListPage {
  readonly box = input.required<SetTopBox>();
  private readonly say = inject(Say);
  private readonly tuner = inject(SetTopBoxTuner);
  protected readonly searchOutline = searchOutline;

  /**
   * Bound in both directions to the field, so each change filters the list again without a request
   * from this page.
   */
  protected readonly searchText = signal('');
  /**
   * Kept apart from the filtering: typing only repeats the filter, while this list is rebuilt when
   * the box or its numbers change.
   */
  private readonly allChannels = computed(() =>
    listProviderChannels(this.box().channels, this.box().channelNumbers()),
  );
  /**
   * The inner computed depends on both the full list and the text, so a change of either reaches
   * the drawn rows.
   */
  protected readonly channels = scrollRows(
    computed(() => filterChannels(this.allChannels(), this.searchText())),
  );

  /**
   * Tunes by the listed number; the id only goes along as the channel. The toast is shown only for
   * a truthy answer.
   */
  protected async tune({ id: channel, name, number }: ProviderChannel) {
    if (await this.tuner.tuneToNumber(this.box(), number, { channel }))
      this.say.topToast('ChannelListPage.playing', { name });
  }
}
