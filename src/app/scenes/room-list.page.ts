/*
 * Lists the rooms with the names of their chosen items and turns those choices into a record to
 * create or edit. `basics` lays the page's changes over the recorded fields, and `choices` is
 * built on the result. The modal for a room receives this same `choices` object, so what is chosen
 * there reaches the list and the save without being handed back. Saving collects the actions,
 * validates them and builds content only if they pass.
 */
import { Component, computed, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { leaveWhenHomeChanges } from '../core/homes/leave-when-home-changes';
import { shownRecord } from '../core/homes/shown-record';
import { formatList } from '../core/language/format-list';
import { SceneRecord } from '../core/model/scene';
import { pageParams } from '../core/pages/page-params';
import { LocalService } from '../core/storage/local.service';
import { FormPage } from '../ui/form-page';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { AppsForScenePage } from './apps-for-scene.modal';
import { sceneChoices } from './scene-choices';
import { findTooEarly, findMissingLook, ItemActions, moveWithStart } from './scene-items';
import { basicFields, basicsOf, SceneBasics, sceneSaving } from './scene-saving';
import { formatStartTime } from './format-start-time';

/**
 * Merges this page's entry into the shared interface, which types `pageParams('RoomListPage')`.
 * `id?: never` lets `id` be read on both branches, as the `id` getter below does.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** The edited fields of an existing record, or all fields of a new one. */
    RoomListPage:
      { id: string; changes: Partial<SceneBasics> } | { id?: never; changes: SceneBasics };
  }
}

/**
 * Indexed by the look that `findMissingLook` reports, so a further look would need a text here as
 * well.
 */
const missingLookTexts = {
  color: 'RoomListPage.missingColor',
  brightness: 'RoomListPage.missingBrightness',
  www: 'RoomListPage.missingTemperature',
};

/** Lists the rooms with what was chosen in each, and saves the scene or routine. */
@Component({
  selector: 'page-room-list',
  imports: [FormPage, IonList, IonListHeader, DataStatusRow, Row, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'RoomListPage.title' | translate"
      [submitLabel]="(scene() ? 'RoomListPage.saveEdits' : 'RoomListPage.create') | translate"
      [canSubmit]="!scene() || choices.isReady()"
      [busy]="saving.busy()"
      (submitted)="save()"
    >
      <ion-list>
        <ion-list-header>{{ 'RoomListPage.room' | translate }}</ion-list-header>
        @for (room of choices.rooms(); track room.id) {
          <ui-row
            opens="page"
            [label]="room.name || ('RoomListPage.otherDevices' | translate)"
            [description]="formatList(choices.chosenNames(room))"
            (click)="goToRoom(room.id)"
          />
        }
        @if (choices.missingList(); as list) {
          <ui-data-status-row [data]="list" />
        } @else if (!choices.rooms().length) {
          <ui-row lines="none" [label]="'common.noData' | translate" />
        }
      </ion-list>
    </ui-form-page>
  `,
})
export class RoomListPage {
  private readonly params = pageParams('RoomListPage');
  /**
   * Undefined for a new record; `save` chooses between creating and editing by it.
   */
  private readonly id = () => this.params()?.id;
  protected readonly scene = shownRecord('RoomListPage', 'scenes', this.id);
  /**
   * The later spread wins: a recorded name "Dawn" at "07:05" with the changes `{ name: 'Dusk' }`
   * gives "Dusk" at "07:05". The blank defaults serve as long as there is no record.
   */
  private readonly basics = computed((): SceneBasics => {
    const scene = this.scene();
    const recorded = scene ? basicsOf(scene) : { name: '', startTime: '', days: [] };
    return { ...recorded, ...this.params()?.changes };
  });
  /**
   * The actions are passed as a function because `sceneChoices` reads it inside a computed, which
   * then follows both the record and the edited start. They go through `moveWithStart` with the
   * old and the new start time first. Without a record the result is undefined, which counts as no
   * actions.
   */
  protected readonly choices = sceneChoices(this.basics, () => {
    const scene = this.scene();
    return (
      scene && moveWithStart(scene.actions, basicsOf(scene).startTime, this.basics().startTime)
    );
  });
  protected readonly saving = sceneSaving('RoomListPage');
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly open = modalOpener();
  protected readonly formatList = formatList;

  constructor() {
    // The condition is truthy only for a new record whose params are present; for an edit it is
    // false.
    leaveWhenHomeChanges('RoomListPage', () => !this.id() && this.params());
  }

  protected goToRoom = (roomId: string) =>
    void this.open({
      component: AppsForScenePage,
      componentProps: { roomId, choices: this.choices },
    });

  protected save() {
    const { _id, name } = this.local.getUser();
    const id = this.id();
    const user = { _id, name };
    if (id) {
      // `homeId` and `isActive` come from the record handed to this callback, not from the one
      // shown on the page. The user's choices are also read only when it runs.
      const build = (newest: SceneRecord) => this.buildContent(newest);
      return this.saving.edit(id, build, { user, related: ['devices', 'remotes'] });
    }
    const homeId = this.local.getCurrentHome() ?? '';
    // A new record starts active. Invalid content is undefined; the user has then been told
    // already, and nothing is sent.
    const content = this.buildContent({ homeId, isActive: true });
    if (content) this.saving.create({ ...content, user });
  }

  /**
   * `no_of_apps` counts entries, not actions: two entries with one and three actions give 2 beside
   * a list of four. The entries include recorded actions of items that are not on offer, so these
   * survive an edit.
   */
  private buildContent({ homeId, isActive }: Pick<SceneRecord, 'homeId' | 'isActive'>) {
    const itemActions = this.choices.itemActions();
    if (!this.isValid(itemActions)) return undefined;
    return {
      ...basicFields(this.basics()),
      ...(homeId && { homeId }),
      isActive,
      no_of_apps: itemActions.length,
      actions: itemActions.flatMap(({ actions }) => actions),
    };
  }

  /** Tells the user what is missing or too early. */
  private isValid(itemActions: ItemActions[]): boolean {
    // Only the first problem is reported, in this order: nothing chosen, an action before the
    // start, a look without its value.
    const { startTime } = this.basics();
    const tooEarly = findTooEarly(itemActions, startTime);
    const missing = findMissingLook(itemActions);
    if (!itemActions.length) this.say.longToast('RoomListPage.oneMandatory');
    else if (tooEarly) {
      // Entries for items that are not on offer carry no name, so they get the general text, which
      // needs no place.
      const text = tooEarly.name ? 'RoomListPage.tooEarly' : 'AppsForScenePage.errorText';
      const values = { ...this.placeNames(tooEarly), time: formatStartTime(startTime) };
      this.say.alert('AppsForScenePage.wrongTime', text, values);
    } else if (missing?.look) {
      const text = missingLookTexts[missing.look];
      this.say.alert('RoomListPage.missing', text, this.placeNames(missing));
    } else return true;
    return false;
  }

  /**
   * Uses `||`, so an empty name or room is replaced by the general word just like a missing one.
   */
  private placeNames = ({ name, room }: { name?: string; room?: string }) => ({
    name: name || this.say.translate('RoomListPage.switch'),
    room: room || this.say.translate('RoomListPage.others'),
  });
}
