import { Component, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { SceneRecord } from '../core/model/scene';
import { onEntry } from '../core/pages/on-entry';
import { visitOf } from '../core/pages/visit';
import { LocalService } from '../core/storage/local.service';
import { FormPage } from '../ui/form-page';
import { ReadingRow } from '../ui/reading-row';
import { Row } from '../ui/row';
import { AppsForScenePage } from './apps-for-scene.modal';
import { sceneChoices } from './scene-choices';
import { tooEarly, unlit } from './scene-plan';
import { headFields, sceneSaving } from './scene-saving';
import { startText } from './start-text';

declare module '../core/pages/page-records' {
  interface PageRecords {
    RoomListPage: {
      /** A routine's start as "07:05"; "unscheduled" for a scene. */
      for: string;
      scene_name: string;
      days: number[];
      /** The tab's own list. */
      all_scenes: SceneRecord[];
      /** The place of the record that is edited, counted from 1. */
      isEdit?: number;
      isRoutine: boolean;
    };
  }
}

/** The rooms from which a scene or routine takes what it acts on; here it is saved. */
@Component({
  selector: 'page-room-list',
  imports: [FormPage, IonList, IonListHeader, ReadingRow, Row, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'RoomListPage.title' | translate"
      [action]="(record ? 'RoomListPage.saveEdits' : 'RoomListPage.create') | translate"
      [ready]="!record || choices.isReady()"
      [busy]="saving.busy()"
      (send)="save()"
    >
      <ion-list>
        <ion-list-header>{{ 'RoomListPage.room' | translate }}</ion-list-header>
        @for (room of choices.rooms(); track room.id) {
          <ui-row
            opens="page"
            [label]="room.name || ('RoomListPage.otherDevices' | translate)"
            (click)="goToRoom(room.id)"
          />
        }
        <ui-reading-row [of]="choices.reading()" [count]="choices.rooms().length" />
      </ion-list>
    </ui-form-page>
  `,
})
export class RoomListPage {
  private readonly visit = visitOf('RoomListPage')();
  protected readonly record = this.visit?.isEdit
    ? this.visit.all_scenes[this.visit.isEdit - 1]
    : undefined;
  private readonly local = inject(LocalService);
  /** Another one may come into use under the open page. */
  private readonly home = this.local.getCurrentHome() ?? '';
  protected readonly choices = sceneChoices(this.home, {
    start: this.visit && this.visit.for !== 'unscheduled' ? this.visit.for : '',
    days: this.visit?.days ?? [],
    record: this.record,
  });
  protected readonly saving = sceneSaving('RoomListPage');
  private readonly say = inject(Say);
  private readonly open = modalOpener();

  constructor() {
    onEntry(() => this.visit && this.choices.load());
  }

  protected goToRoom = (room: string) =>
    void this.open({
      component: AppsForScenePage,
      componentProps: { room, choices: this.choices },
    });

  protected save() {
    const { visit, record } = this;
    const { start } = this.choices;
    if (!visit) return;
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
    const content = () => {
      const parts = this.choices.parts();
      return {
        ...headFields(visit.scene_name, start, visit.days),
        homeId: record?.homeId ?? this.home,
        isActive: true,
        no_of_apps: parts.length,
        actions: parts.flatMap(({ actions }) => actions),
      };
    };
    const { _id, name } = this.local.getUser();
    const user = { _id, name };
    if (record) this.saving.edit(record, content, user);
    else this.saving.create(visit.all_scenes, content(), user);
  }

  private named = ({ name, room }: { name?: string; room?: string }) => ({
    name: name || 'switch',
    room: room || this.say.text('RoomListPage.others'),
  });
}
