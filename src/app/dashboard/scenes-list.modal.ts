import { Component, computed, input } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { isRoutine } from '../core/automation/scenes';
import { homeRecords } from '../core/homes/home-records';
import { SceneRecord } from '../core/model/scene';
import { CloudData } from '../core/pages/cloud-data';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/reading-row';
import { shortcutBoxes } from './shortcut-checkboxes';
import { SceneShortcut, Shortcuts } from './shortcuts';

/** Chooses the scenes that the dashboard offers. */
@Component({
  selector: 'page-scenes-list',
  imports: [
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    ModalHeader,
    DataStatusRow,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'ScenesListPage.title' | translate" />
    <ion-content class="narrow">
      <ion-list>
        <ion-list-header>{{ 'ScenesListPage.select' | translate }}</ion-list-header>
        @for (scene of scenes(); track scene._id) {
          <ion-item>
            <ion-checkbox
              [checked]="boxes.isShortcut(scene._id)"
              [disabled]="boxes.busy().has(scene._id)"
              (ionChange)="boxes.change($event, rowOf(scene))"
            >
              {{ scene.sceneName }}
            </ion-checkbox>
          </ion-item>
        }
        <ui-reading-row
          [data]="list"
          [count]="scenes().length"
          [emptyText]="'ScenesListPage.empty' | translate"
        />
      </ion-list>
    </ion-content>
  `,
})
export class ScenesListPage {
  readonly shortcuts = input.required<CloudData<Shortcuts>>();

  protected readonly list = homeRecords(['scenes']).scenes;
  /** Routines run by themselves. */
  protected readonly scenes = computed(() =>
    (this.list.value() ?? []).filter((record) => !isRoutine(record)),
  );
  protected readonly boxes = shortcutBoxes(this.shortcuts, 'scenes', ({ scene }) => scene._id);

  protected rowOf = ({ _id, sceneName = '', no_of_apps }: SceneRecord) => ({
    id: _id,
    body: (home: string) => ({ type: 'scene' as const, home, scene: _id }),
    record: (made: { _id: string; home: string }): SceneShortcut => ({
      ...made,
      type: 'scene',
      scene: { _id, sceneName, no_of_apps },
    }),
  });
}
