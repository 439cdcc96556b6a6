import { Component, computed, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { leaveWhenHomeChanges } from '../core/homes/leave-when-home-changes';
import { shownRecord } from '../core/homes/shown-record';
import { language } from '../core/language/localized-time';
import { SceneRecord } from '../core/model/scene';
import { pageParams } from '../core/pages/page-params';
import { LocalService } from '../core/storage/local.service';
import { FormPage } from '../ui/form-page';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { AppsForScenePage } from './apps-for-scene.modal';
import { sceneChoices } from './scene-choices';
import { findTooEarly, findWithoutLook } from './scene-items';
import { basicFields, basicsOf, SceneBasics, sceneSaving } from './scene-saving';
import { formatStartTime } from './format-start-time';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** With what the user has changed of the record with this id, or with all of a new one. */
    RoomListPage:
      { id: string; changes: Partial<SceneBasics> } | { id?: never; changes: SceneBasics };
  }
}

/** The rooms from which a scene or routine takes what it acts on; here it is saved. */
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
            [description]="listFormat().format(choices.chosenNames(room))"
            (click)="goToRoom(room.id)"
          />
        }
        @if (choices.missingList(); as reading) {
          <ui-data-status-row [data]="reading" />
        } @else if (!choices.rooms().length) {
          <ui-row lines="none" [label]="'common.noData' | translate" />
        }
      </ion-list>
    </ui-form-page>
  `,
})
export class RoomListPage {
  private readonly params = pageParams('RoomListPage');
  private readonly id = () => this.params()?.id;
  protected readonly scene = shownRecord('RoomListPage', 'scenes', this.id);
  private readonly basics = computed((): SceneBasics => {
    const [visit, record] = [this.params(), this.scene()];
    const known = record ? basicsOf(record) : { name: '', startTime: '', days: [] };
    return { ...known, ...visit?.changes };
  });
  protected readonly choices = sceneChoices(this.basics, () => this.scene()?.actions);
  protected readonly saving = sceneSaving('RoomListPage');
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly open = modalOpener();
  /** Puts the names of what was chosen in a row. */
  protected readonly listFormat = computed(
    () => new Intl.ListFormat(language(), { type: 'unit', style: 'short' }),
  );

  constructor() {
    leaveWhenHomeChanges('RoomListPage', () => !this.id() && this.params());
  }

  protected goToRoom = (room: string) =>
    void this.open({
      component: AppsForScenePage,
      componentProps: { room, choices: this.choices },
    });

  protected save() {
    const { startTime } = this.basics();
    const itemActions = this.choices.itemActions();
    if (!itemActions.length) return this.say.longToast('RoomListPage.oneMandatory');
    const tooEarly = findTooEarly(itemActions, startTime);
    if (tooEarly) {
      const text = tooEarly.name ? 'RoomListPage.tooEarly' : 'AppsForScenePage.errorText';
      const time = formatStartTime(startTime);
      return this.say.alert('AppsForScenePage.wrongTime', text, {
        ...this.placeNames(tooEarly),
        time,
      });
    }
    const withoutLook = findWithoutLook(itemActions);
    if (withoutLook) {
      return this.say.alert(
        'RoomListPage.missing',
        'RoomListPage.missingText',
        this.placeNames(withoutLook),
      );
    }
    const buildContent = ({ homeId, isActive }: Pick<SceneRecord, 'homeId' | 'isActive'>) => {
      const itemActions = this.choices.itemActions();
      return {
        ...basicFields(this.basics()),
        ...(homeId && { homeId }),
        isActive,
        no_of_apps: itemActions.length,
        actions: itemActions.flatMap(({ actions }) => actions),
      };
    };
    const { _id, name } = this.local.getUser();
    const id = this.id();
    const user = { _id, name };
    if (id) return this.saving.edit(id, buildContent, user);
    const homeId = this.local.getCurrentHome() ?? '';
    this.saving.create({ ...buildContent({ homeId, isActive: true }), user });
  }

  private placeNames = ({ name, room }: { name?: string; room?: string }) => ({
    name: name || this.say.translate('RoomListPage.switch'),
    room: room || this.say.translate('RoomListPage.others'),
  });
}
