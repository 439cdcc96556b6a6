import { Component, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { heartOutline } from 'ionicons/icons';
import { ProgrammeInfo } from '../../core/model/guide';
import { reading } from '../../core/pages/reading';
import { DataService } from '../../core/rest/data.service';
import { drawnPart, ListEnd } from '../../ui/drawn-part';
import { EmptyState } from '../../ui/empty-state';
import { ReadingRow } from '../../ui/reading-row';
import { ChannelEntry } from './channel-entry';
import { ChannelsState } from './channels-state';
import { GuideState } from './guide-state';
import { keptPlace } from './kept-place';
import { ProgrammeEntry } from '../programme/programme-entry';
import { TvGuideModals } from '../tv-guide.modals';

interface FavouriteProgramme {
  doc: { programid: string; fav_program_id: string; program: ProgrammeInfo };
}

/** The user's favourite channels, or his favourite programmes. */
@Component({
  selector: 'guide-favourites-tab',
  imports: [
    ChannelEntry,
    EmptyState,
    IonIcon,
    IonList,
    IonToggle,
    ListEnd,
    ProgrammeEntry,
    ReadingRow,
    TranslatePipe,
  ],
  template: `
    <div class="sides">
      <button type="button" [class.chosen]="!ofProgrammes()" (click)="ofProgrammes.set(false)">
        {{ 'EpgMainPage.channels' | translate }}
      </button>
      <ion-toggle
        [attr.aria-label]="'EpgMainPage.favouriteProgram' | translate"
        [checked]="ofProgrammes()"
        (ionChange)="ofProgrammes.set($event.detail.checked)"
      />
      <button type="button" [class.chosen]="ofProgrammes()" (click)="ofProgrammes.set(true)">
        {{ 'EpgMainPage.programs' | translate }}
      </button>
    </div>

    @if (!ofProgrammes()) {
      @if (state.favourites.state() !== 'read' || channels().length) {
        <h2 class="group-heading">{{ 'EpgMainPage.favouriteChannel' | translate }}</h2>
        <ion-list>
          @for (channel of drawnChannels.rows(); track channel) {
            <guide-channel-entry
              [channel]="channel"
              [name]="box.channelName(channel)"
              [lines]="[box.numberOf(channel)]"
            />
          }
          <ui-reading-row [of]="state.favourites" />
        </ion-list>
        @if (drawnChannels.hasMore()) {
          <ui-list-end (near)="drawnChannels.drawMore()" />
        }
      } @else {
        <ui-empty-state [head]="'EpgMainPage.noFavouritesChannel' | translate">
          <p>
            {{ 'EpgMainPage.to' | translate }} <b>{{ 'common.add' | translate }}</b>
            {{ 'EpgMainPage.favText1' | translate }}:
          </p>
          <ul>
            <li>{{ 'EpgMainPage.goTo' | translate }}</li>
            <li>
              {{ 'EpgMainPage.tapOn' | translate }}
              <ion-icon aria-hidden="true" [icon]="heartOutline" />
              {{ 'EpgMainPage.favText2' | translate }}
            </li>
          </ul>
        </ui-empty-state>
      }
    } @else if (programmes.state() !== 'read' || programmes.value()?.length) {
      <h2 class="group-heading">{{ 'EpgMainPage.favouriteProgram' | translate }}</h2>
      <ion-list>
        @for (favourite of drawnProgrammes.rows(); track favourite.doc.fav_program_id) {
          <guide-programme-entry
            [programme]="favourite.doc.program"
            [isFavourite]="true"
            (more)="open(favourite)"
            (forget)="forget(favourite)"
          />
        }
        <ui-reading-row [of]="programmes" />
      </ion-list>
      @if (drawnProgrammes.hasMore()) {
        <ui-list-end (near)="drawnProgrammes.drawMore()" />
      }
    } @else {
      <ui-empty-state [head]="'EpgMainPage.noFavouritePrograms' | translate">
        <p>
          {{ 'EpgMainPage.to' | translate }} <b>{{ 'common.add' | translate }}</b>
          {{ 'EpgMainPage.favText1' | translate }}
        </p>
        <ul>
          <li>
            {{ 'EpgMainPage.favText3' | translate }} <b>{{ 'EpgMainPage.more' | translate }}</b>
            {{ 'EpgMainPage.button' | translate }}
          </li>
          <li>
            {{ 'EpgMainPage.tapOn' | translate }}
            <ion-icon aria-hidden="true" [icon]="heartOutline" />
            {{ 'EpgMainPage.favText2' | translate }}
          </li>
        </ul>
      </ui-empty-state>
    }
  `,
  styles: `
    .sides {
      display: grid;
      grid-template-columns: 1fr auto 1fr;
      align-items: center;
      gap: var(--space-3);
      margin-block: var(--space-3);
    }
    .sides button {
      min-height: var(--touch);
      padding: 0;
      background: none;
      font: var(--type-label);
      font-weight: 400;
      color: var(--text-quiet);
      text-align: start;

      &:first-child {
        text-align: end;
      }
      &.chosen {
        font-weight: 700;
        color: var(--text);
      }
    }
    ul {
      display: inline-block;
      margin: 0;
      padding-inline-start: 1.2em;
      text-align: start;
    }
    p {
      margin: var(--space-2) 0;
    }
    b {
      color: var(--text);
    }
    li ion-icon {
      vertical-align: -2px;
    }
  `,
})
export class FavouritesTab {
  private readonly ds = inject(DataService);
  private readonly modals = inject(TvGuideModals);
  protected readonly box = inject(GuideState).box;
  protected readonly state = inject(ChannelsState);
  private readonly goToPlace = keptPlace();
  protected readonly heartOutline = heartOutline;
  protected readonly ofProgrammes = signal(false);

  protected readonly channels = computed(() =>
    Object.keys(this.state.favourites.value() ?? {}).filter((id) => this.box.channels[id]),
  );
  protected readonly drawnChannels = drawnPart(this.channels);

  protected readonly programmes = reading<FavouriteProgramme[]>((ok, err) =>
    this.ds.getFavPrograms('info', (found) => ok(found as FavouriteProgramme[]), err, false),
  );
  protected readonly drawnProgrammes = drawnPart(computed(() => this.programmes.value() ?? []));

  enter() {
    this.state.favourites.load();
    this.programmes.load();
    this.goToPlace();
  }

  protected open = ({ doc: { programid, program } }: FavouriteProgramme) =>
    this.modals.openProgram({ programid, mainprogramid: program.mainprogramid }, this.box);

  protected forget(favourite: FavouriteProgramme) {
    const { fav_program_id: programid } = favourite.doc;
    const isOther = ({ doc }: FavouriteProgramme) => doc.fav_program_id !== programid;
    const take = () => {
      this.programmes.value.update((all) => all?.filter(isOther));
      this.programmes.changed();
    };
    this.ds.postEditFavPrograms({ programid, action: 'remove' }, take, stays);
  }
}

function stays() {
  // The cloud's refusal is told where it arrives.
}
