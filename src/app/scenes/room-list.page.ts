import { Component, computed, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { leaveWithHome } from '../core/homes/leave-with-home';
import { shownRecord } from '../core/homes/shown-record';
import { language } from '../core/language/localized-time';
import { SceneRecord } from '../core/model/scene';
import { pageParams } from '../core/pages/page-params';
import { LocalService } from '../core/storage/local.service';
import { FormPage } from '../ui/form-page';
import { DataStatusRow } from '../ui/reading-row';
import { Row } from '../ui/row';
import { AppsForScenePage } from './apps-for-scene.modal';
import { sceneChoices } from './scene-choices';
import { tooEarly, unlit } from './scene-plan';
import { headFields, headOf, SceneHead, sceneSaving } from './scene-saving';
import { startText } from './start-text';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** With what the user has changed of the record with this id, or with all of a new one. */
    RoomListPage: { id: string; changes: Partial<SceneHead> } | { id?: never; changes: SceneHead };
  }
}

/** The rooms from which a scene or routine takes what it acts on; here it is saved. */
@Component({
  selector: 'page-room-list',
  imports: [FormPage, IonList, IonListHeader, DataStatusRow, Row, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'RoomListPage.title' | translate"
      [submitLabel]="(record() ? 'RoomListPage.saveEdits' : 'RoomListPage.create') | translate"
      [canSubmit]="!record() || choices.isReady()"
      [busy]="saving.busy()"
      (submitted)="save()"
    >
      <ion-list>
        <ion-list-header>{{ 'RoomListPage.room' | translate }}</ion-list-header>
        @for (room of choices.rooms(); track room.id) {
          <ui-row
            opens="page"
            [label]="room.name || ('RoomListPage.otherDevices' | translate)"
            [description]="names().format(choices.chosenIn(room))"
            (click)="goToRoom(room.id)"
          />
        }
        @if (choices.missing(); as reading) {
          <ui-reading-row [data]="reading" />
        } @else if (!choices.rooms().length) {
          <ui-row lines="none" [label]="'common.noData' | translate" />
        }
      </ion-list>
    </ui-form-page>
  `,
})
export class RoomListPage {
  private readonly visit = pageParams('RoomListPage');
  private readonly id = () => this.visit()?.id;
  protected readonly record = shownRecord('RoomListPage', 'scenes', this.id);
  private readonly head = computed((): SceneHead => {
    const [visit, record] = [this.visit(), this.record()];
    const known = record ? headOf(record) : { name: '', start: '', days: [] };
    return { ...known, ...visit?.changes };
  });
  protected readonly choices = sceneChoices(this.head, () => this.record()?.actions);
  protected readonly saving = sceneSaving('RoomListPage');
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly open = modalOpener();
  /** Puts the names of what was chosen in a row. */
  protected readonly names = computed(
    () => new Intl.ListFormat(language(), { type: 'unit', style: 'short' }),
  );

  constructor() {
    leaveWithHome('RoomListPage', () => !this.id() && this.visit());
  }

  protected goToRoom = (room: string) =>
    void this.open({
      component: AppsForScenePage,
      componentProps: { room, choices: this.choices },
    });

  protected save() {
    const { start } = this.head();
    const parts = this.choices.parts();
    if (!parts.length) return this.say.longToast('RoomListPage.oneMandatory');
    const early = tooEarly(parts, start);
    if (early) {
      const text = early.name ? 'RoomListPage.tooEarly' : 'AppsForScenePage.errorText';
      const time = startText(start);
      return this.say.alert('AppsForScenePage.wrongTime', text, { ...this.named(early), time });
    }
    const dark = unlit(parts);
    if (dark) {
      return this.say.alert('RoomListPage.missing', 'RoomListPage.missingText', this.named(dark));
    }
    const content = ({ homeId, isActive }: Pick<SceneRecord, 'homeId' | 'isActive'>) => {
      const parts = this.choices.parts();
      return {
        ...headFields(this.head()),
        ...(homeId && { homeId }),
        isActive,
        no_of_apps: parts.length,
        actions: parts.flatMap(({ actions }) => actions),
      };
    };
    const { _id, name } = this.local.getUser();
    const id = this.id();
    const user = { _id, name };
    if (id) return this.saving.edit(id, content, user);
    const homeId = this.local.getCurrentHome() ?? '';
    this.saving.create({ ...content({ homeId, isActive: true }), user });
  }

  private named = ({ name, room }: { name?: string; room?: string }) => ({
    name: name || this.say.text('RoomListPage.switch'),
    room: room || this.say.text('RoomListPage.others'),
  });
}
