/*
 * Lists the home's scenes as checkboxes whose state comes from the shortcuts that the opener
 * passes in. A tap hands the scene, converted by toOption, to shortcutCheckboxes, which sends the
 * request and writes the result back into that shared data.
 */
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
import { DataStatusRow } from '../ui/data-status-row';
import { shortcutCheckboxes } from './shortcut-checkboxes';
import { SceneShortcut, Shortcuts } from './shortcuts';

/** Lets the user choose which scenes the dashboard shows. */
@Component({
  selector: 'page-scenes-list',
  imports: [
    DataStatusRow,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    ModalHeader,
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
              [checked]="checkboxes.isShortcut(scene._id)"
              [disabled]="checkboxes.busy().has(scene._id)"
              (ionChange)="checkboxes.change($event, toOption(scene))"
            >
              {{ scene.sceneName }}
            </ion-checkbox>
          </ion-item>
        }
        <ui-data-status-row
          [data]="sceneList"
          [itemCount]="scenes().length"
          [emptyText]="'ScenesListPage.empty' | translate"
        />
      </ion-list>
    </ion-content>
  `,
})
export class ScenesListPage {
  /**
   * The opener's own data object and not a copy: a change made here shows on the dashboard without
   * a result being returned when the modal closes.
   */
  readonly shortcuts = input.required<CloudData<Shortcuts>>();

  protected readonly sceneList = homeRecords(['scenes']).scenes;
  /** Without routines, which run by themselves. */
  protected readonly scenes = computed(() =>
    (this.sceneList.value() ?? []).filter((record) => !isRoutine(record)),
  );
  /**
   * Receives the input signal itself, not its value, because a required input cannot be read while
   * the component is being constructed. The call must stay in a field initializer, since it
   * injects services.
   */
  protected readonly checkboxes = shortcutCheckboxes(
    this.shortcuts,
    'scenes',
    ({ scene }) => scene._id,
  );

  /**
   * Bundles what a change needs in both directions. A missing sceneName becomes '', so the list
   * entry has text in any case.
   */
  protected toOption = ({ _id, sceneName = '', no_of_apps }: SceneRecord) => ({
    targetId: _id,
    toRequestBody: (home: string) => ({ type: 'scene' as const, home, scene: _id }),
    // The cloud's answer supplies just the new id. The rest comes from the listed scene, so the
    // tile can appear before the list is reloaded.
    toShortcut: (created: { _id: string; home: string }): SceneShortcut => ({
      ...created,
      type: 'scene',
      scene: { _id, sceneName, no_of_apps },
    }),
  });
}
