/*
 * Shows one of two lists, chosen by showsProgrammes: the favourite channels held by ChannelsState
 * or the favourite programmes held by the box. Both are narrowed first, the channels to those the
 * box has and the programmes to those not being removed, and their rows are then rendered bit by
 * bit while scrolling. A list that has loaded but has nothing left to show gives way to a hint.
 * The page calls reload() when the tab is selected and refresh() when it is shown again.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { optimisticChoice } from '../../core/records/optimistic-choice';
import { scrollRows, ListEnd } from '../../ui/scroll-rows';
import { DataStatusRow } from '../../ui/data-status-row';
import { FavouriteProgramme } from '../set-top-box/set-top-box';
import { ProgrammeEntry } from '../programme/programme-entry';
import { programmeOpener } from '../programme/programme-opener';
import { ChannelEntry } from './channel-entry';
import { ChannelsState } from './channels-state';
import { FavouritesHint } from './favourites-hint';
import { GuideState } from './guide-state';
import { scrollMemory } from './scroll-memory';

/** Lists the user's favourite channels or favourite programmes. */
@Component({
  selector: 'guide-favourites-tab',
  imports: [
    ChannelEntry,
    FavouritesHint,
    IonList,
    IonToggle,
    ListEnd,
    ProgrammeEntry,
    DataStatusRow,
    TranslatePipe,
  ],
  template: `
    <div class="sides">
      <button
        type="button"
        [class.chosen]="!showsProgrammes()"
        (click)="showsProgrammes.set(false)"
      >
        {{ 'EpgMainPage.channels' | translate }}
      </button>
      <ion-toggle
        [attr.aria-label]="'EpgMainPage.favouriteProgram' | translate"
        [checked]="showsProgrammes()"
        (ionChange)="showsProgrammes.set($event.detail.checked)"
      />
      <button type="button" [class.chosen]="showsProgrammes()" (click)="showsProgrammes.set(true)">
        {{ 'EpgMainPage.programs' | translate }}
      </button>
    </div>

    @if (!showsProgrammes()) {
      @if (state.favourites.status() !== 'loaded' || channels().length) {
        <h2 class="group-heading">{{ 'EpgMainPage.favouriteChannel' | translate }}</h2>
        <ion-list>
          @for (channel of channelRows.rows(); track channel) {
            <guide-channel-entry [channel]="channel" [name]="box.channelName(channel)" />
          }
          <ui-data-status-row [data]="state.favourites" />
        </ion-list>
        @if (channelRows.hasMore()) {
          <ui-list-end (approached)="channelRows.renderMore()" />
        }
      } @else {
        <guide-favourites-hint
          heading="EpgMainPage.noFavouritesChannel"
          [lines]="['EpgMainPage.addChannel', 'EpgMainPage.goTo', 'EpgMainPage.tapHeart']"
        />
      }
    } @else if (programmes.status() !== 'loaded' || remainingProgrammes().length) {
      <h2 class="group-heading">{{ 'EpgMainPage.favouriteProgram' | translate }}</h2>
      <ion-list>
        @for (favourite of programmeRows.rows(); track favourite.doc.fav_program_id) {
          <guide-programme-entry
            [programme]="favourite.doc.program"
            [isFavourite]="true"
            (showDetails)="open(favourite)"
            (removeFavourite)="remove(favourite.doc.fav_program_id, 'remove')"
          />
        }
        <ui-data-status-row [data]="programmes" />
      </ion-list>
      @if (programmeRows.hasMore()) {
        <ui-list-end (approached)="programmeRows.renderMore()" />
      }
    } @else {
      <guide-favourites-hint
        heading="EpgMainPage.noFavouritePrograms"
        [lines]="['EpgMainPage.addProgram', 'EpgMainPage.tapMore', 'EpgMainPage.tapHeart']"
      />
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
  `,
})
export class FavouritesTab {
  private readonly openProgramme = programmeOpener();
  protected readonly box = inject(GuideState).box;
  protected readonly state = inject(ChannelsState);
  private readonly restoreScroll = scrollMemory();
  /**
   * The two buttons and the toggle write to this one signal, so they cannot disagree about the
   * side shown.
   */
  protected readonly showsProgrammes = signal(false);

  /**
   * The favourites are keyed by channel id, and ids that this box does not have are left out:
   * favourites a, b and c on a box with a and c give ['a', 'c']. The hint can therefore appear
   * although the user has favourite channels elsewhere. Before the first load the value is
   * undefined and the result is empty.
   */
  protected readonly channels = computed(() =>
    Object.keys(this.state.favourites.value() ?? {}).filter((id) => this.box.channels[id]),
  );
  protected readonly channelRows = scrollRows(this.channels);

  /**
   * This is the box's own data object, so the update after a removal changes the box's list too.
   */
  protected readonly programmes = this.box.favourites;
  /**
   * While a removal is pending, remainingProgrammes hides its row, so the list reacts before the
   * cloud has answered. If the id stops being pending without having been accepted, the entry is
   * still in the list and its row shows again.
   */
  protected readonly remove = optimisticChoice<'remove'>(this.programmes, {
    // The id sent as programid is the favourite's fav_program_id, which the template passes to
    // remove. It is not the doc's own programid, which open uses.
    send: (cloud, programid, action, ok, err) =>
      cloud.postEditFavPrograms({ programid, action }, ok, err),
    onAccepted: (id) => {
      // Takes the entry out of the loaded list; without this the row would return as soon as its
      // removal was no longer pending.
      this.programmes.value.update((all) => all?.filter(({ doc }) => doc.fav_program_id !== id));
      this.programmes.markChanged();
    },
  });
  /**
   * With three favourites and one removal pending, two remain. If the last one is pending in a
   * loaded list, the template shows the hint at once.
   */
  protected readonly remainingProgrammes = computed(() =>
    (this.programmes.value() ?? []).filter(({ doc }) => !this.remove.pending(doc.fav_program_id)),
  );
  protected readonly programmeRows = scrollRows(this.remainingProgrammes);

  /**
   * The lists here do not depend on the guide's filters, so the scroll position is restored
   * without asking whether the list is new.
   */
  reload() {
    this.refresh();
    this.restoreScroll();
  }

  /**
   * Loads both lists, including the one not on screen. Whether the channels are empty is judged
   * after narrowing them to this box, so favourites that all belong to other boxes count as empty.
   */
  refresh() {
    // Empty lists are reset, so that they show a loading state instead of the hint.
    if (!this.channels().length) this.state.favourites.reset();
    // Covers a list that has no value yet as well as one that was loaded without entries.
    if (!this.programmes.value()?.length) this.programmes.reset();
    this.state.favourites.load();
    this.programmes.load();
  }

  protected open = ({ doc: { programid, program } }: FavouriteProgramme) =>
    this.openProgramme({ programid, mainprogramid: program.mainprogramid }, this.box);
}
