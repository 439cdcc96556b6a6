/*
 * Loads one programme from the cloud and shows its picture, facts and extras, with a bar of
 * actions below. The opener passes a reference with ids and, if it knows them, the channel's name,
 * number and way to tune. On init the airing and the box's reminders are requested; the first
 * airing of the reply, merged with the reference, becomes the details that the template and its
 * child components read. Until then a spinner shows, or a status row after a failure; an empty
 * reply closes the page with an alert.
 */
import { Component, computed, DestroyRef, inject, input, OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { tvOutline } from 'ionicons/icons';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { channel_num_finder, getChannelThumbnailLink } from '../../core/utils/channels';
import { Airing } from '../../core/model/guide';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { ModalHeader } from '../../ui/modal-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { SetTopBox } from '../set-top-box/set-top-box';
import { FallbackImage } from '../set-top-box/fallback-image';
import { Poster } from './poster';
import { titleOf } from './posters';
import { ProgrammeFacts } from './programme-facts';
import { ProgrammeActions } from './programme-actions';
import { ProgrammeExtras } from './programme-extras';
import { ProgrammeReference } from './programme-reference';
import { AiringDetails } from './airing-details';

/** Shows a programme's details, and the actions for its airing. */
@Component({
  selector: 'page-program-details',
  imports: [
    IonContent,
    IonList,
    IonSpinner,
    ModalHeader,
    FallbackImage,
    Poster,
    ProgrammeFacts,
    ProgrammeActions,
    ProgrammeExtras,
    DataStatusRow,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="title()" [result]="0" />
    <ion-content>
      @if (details(); as details) {
        @let program = details.airing.program;
        <div class="picture">
          <guide-poster
            [class.upright]="!program.thumbnail"
            [programme]="program"
            [preferredUrl]="
              program.thumbnail || program.poster || program.posterw92 || program.posterw154 || ''
            "
          />
          @if (details.isRequested && details.channel) {
            <guide-fallback-image [url]="logoOf(details.channel)" [fallbackIcon]="tvOutline" />
          }
        </div>
        <guide-programme-facts [details]="details" />
        <guide-programme-extras [programme]="program" />
      } @else if (airings.status() === 'failed') {
        <ion-list><ui-data-status-row [data]="airings" /></ion-list>
      } @else {
        <ion-spinner role="status" [attr.aria-label]="'common.loading' | translate" />
      }
    </ion-content>
    @if (details(); as details) {
      <guide-programme-actions [details]="details" [box]="box()" />
    }
  `,
  styles: `
    .picture {
      position: relative;
      margin-inline: calc(-1 * var(--padding-start));

      &::after {
        position: absolute;
        inset: auto 0 0;
        height: 64px;
        background: linear-gradient(transparent, var(--body-bg));
        content: '';
      }
    }
    guide-poster {
      width: 100%;
      aspect-ratio: 16 / 9;
      max-height: 50vh;
    }
    /* Fallback pictures are posters too. */
    .upright,
    .second {
      width: 40%;
      margin: 0 auto;
      aspect-ratio: 108 / 164;
    }
    guide-fallback-image {
      position: absolute;
      inset-block-start: var(--space-3);
      inset-inline-end: var(--space-4);
      width: 52px;
      height: 52px;
    }
    ion-spinner {
      position: absolute;
      inset: 0;
      margin: auto;
    }
  `,
})
export class ProgramDetailsPage implements OnInit {
  readonly programme = input.required<ProgrammeReference>();
  readonly box = input.required<SetTopBox>();

  private readonly ds = inject(DataService).background;
  private readonly destroyRef = inject(DestroyRef);
  private readonly say = inject(Say);
  private readonly close = modalCloser();
  protected readonly logoOf = getChannelThumbnailLink;
  protected readonly tvOutline = tvOutline;

  protected readonly airings = cloudData<Airing[]>(
    (ok, err) => {
      const { upid, programid, mainprogramid } = this.programme();
      this.ds.getProgramDetails(upid, programid, mainprogramid, ok, err, false);
    },
    ([airing]) => {
      // Takes the opener's word that a reminder exists: the box's list becomes this one airing,
      // whatever it held before.
      if (airing && this.programme().isReminded) this.box().reminders.value.set([airing]);
      // An empty reply leaves `airing` undefined and goes on to the alert, unless the page has
      // been destroyed meanwhile.
      if (airing || this.destroyRef.destroyed) return;
      void this.close(0);
      this.say.alert('common.sorry', 'ProgramDetailsPage.noData');
    },
  );
  /**
   * Without a `upid` only the programme was asked for: the airing shown is then its next one, and
   * the logo and the favourite, record and watch buttons stay away.
   */
  protected readonly details = computed((): AiringDetails | undefined => {
    // Before the reply the value is undefined; the fallback to an empty list makes the details
    // undefined too, so the template shows no actions.
    const [airing] = this.airings.value() ?? [];
    if (!airing) return undefined;
    // What the opener passed wins over the box's tables, and `||` makes an empty name or number
    // fall back to them as well. A channel whose number is not found there gets the text
    // "unknown".
    const { upid, channel_name, channel_number, watch } = this.programme();
    const box = this.box();
    return {
      airing,
      isRequested: !!upid,
      watch,
      channel: channel_name || box.channelName(airing.channelid),
      number:
        channel_number ||
        String(channel_num_finder(airing.channelid, box.channelNumbers(), box.channels)),
    };
  });
  /**
   * Empty until the airing has arrived, so the header starts without a title.
   */
  protected readonly title = computed(() => {
    const details = this.details();
    return details ? titleOf(details.airing.program) : '';
  });

  /**
   * Loading waits for this hook because the request reads the required input, which throws if it
   * is read before it is set.
   */
  ngOnInit() {
    this.airings.load();
    this.box().reminders.load();
  }
}
