import { Component, input } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Reading } from '../core/pages/reading';
import { ModalHeader } from '../ui/modal-header';
import { shortcutBoxes } from './shortcut-boxes';
import { Scene, SceneShortcut, Shortcuts } from './user-shortcut';

/** Chooses the scenes that the dashboard offers. */
@Component({
  selector: 'page-scenes-list',
  imports: [IonCheckbox, IonContent, IonItem, IonList, IonListHeader, ModalHeader, TranslatePipe],
  template: `
    <ui-modal-header [title]="'ScenesListPage.title' | translate" />
    <ion-content class="narrow">
      <ion-list>
        <ion-list-header>{{ 'ScenesListPage.select' | translate }}</ion-list-header>
        @for (scene of items(); track scene._id) {
          <ion-item>
            <ion-checkbox
              [checked]="boxes.isShortcut(scene._id)"
              [disabled]="boxes.busy().has(scene._id)"
              (ionChange)="boxes.change($event, rowOf(scene))"
            >
              {{ scene.sceneName }}
            </ion-checkbox>
          </ion-item>
        } @empty {
          <p class="quiet">{{ 'ScenesListPage.empty' | translate }}</p>
        }
      </ion-list>
    </ion-content>
  `,
})
export class ScenesListPage {
  readonly shortcuts = input.required<Reading<Shortcuts>>();
  readonly items = input<Scene[]>([]);

  protected readonly boxes = shortcutBoxes(this.shortcuts, 'scenes', ({ scene }) => scene._id);

  protected rowOf = ({ _id, sceneName, no_of_apps }: Scene) => ({
    id: _id,
    body: (home: string) => ({ type: 'scene' as const, home, scene: _id }),
    record: (made: { _id: string; home: string }): SceneShortcut => ({
      ...made,
      type: 'scene',
      scene: { _id, sceneName, no_of_apps },
    }),
  });
}
