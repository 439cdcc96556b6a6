import { Component, computed, inject, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { isRoutine, nameOf } from '../core/automation/scenes';
import { Say } from '../core/dialogs/say.service';
import { SceneRecord } from '../core/model/scene';
import { NavService } from '../core/pages/nav.service';
import { visitOf } from '../core/pages/visit';
import { LocalService } from '../core/storage/local.service';
import { Field } from '../ui/field';
import { FormPage } from '../ui/form-page';
import { Row } from '../ui/row';
import { TimeAndDays } from '../ui/time-and-days';
import { timeOf, tooEarly } from './scene-plan';
import { headFields, sceneSaving } from './scene-saving';
import { startText } from './start-text';

declare module '../core/pages/page-records' {
  interface PageRecords {
    EditScenePage: {
      /** The tab's own list. */
      all_scenes: SceneRecord[];
      ind: number;
      isRoutine: boolean;
    };
  }
}

/** Changes the name of a scene or routine, and when a routine runs; what it does is changed by rooms. */
@Component({
  selector: 'page-edit-scene',
  imports: [Field, FormPage, IonList, IonListHeader, Row, TimeAndDays, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'EditScenePage.title' | translate"
      [action]="'EditScenePage.save' | translate"
      [ready]="isComplete()"
      [busy]="saving.busy()"
      (send)="save()"
    >
      <ion-list>
        <ion-list-header>{{ 'EditScenePage.details' | translate }}</ion-list-header>
        <ui-field
          capitals="words"
          enter="done"
          [label]="'EditScenePage.sceneName' | translate"
          [(value)]="name"
        />
      </ion-list>
      <p class="quiet">{{ 'EditScenePage.nameSuggestion' | translate }}</p>
      @if (isTimed) {
        <ui-time-and-days
          [label]="'EditScenePage.time' | translate"
          [(time)]="time"
          [(days)]="days"
        />
      }
      <ion-list>
        <ui-row
          opens="page"
          [label]="'EditScenePage.editAppliances' | translate"
          [description]="'EditScenePage.click' | translate"
          [disabled]="!isComplete()"
          (click)="goToRoomList()"
        />
      </ion-list>
    </ui-form-page>
  `,
  styles: `
    p {
      margin: 0 0 var(--space-6);
      font: var(--type-small);
    }
    ui-time-and-days {
      --days-top: var(--space-4);
    }
  `,
})
export class EditScenePage {
  private readonly visit = visitOf('EditScenePage')();
  private readonly scene = this.visit?.all_scenes[this.visit.ind];
  protected readonly isTimed = !!this.scene && isRoutine(this.scene);
  /** "07:05"; nothing for a scene. */
  private readonly oldTime = this.isTimed ? timeOf(this.scene!) : '';

  protected readonly name = signal(this.scene ? nameOf(this.scene) : '');
  protected readonly time = signal(this.oldTime);
  protected readonly days = signal<readonly number[]>(this.scene?.days ?? []);
  /** A routine without days would never run. */
  protected readonly isComplete = computed(
    () => !!this.name() && (!this.isTimed || this.days().length > 0),
  );
  protected readonly saving = sceneSaving('EditScenePage');

  private readonly home = inject(LocalService).getCurrentHome() ?? '';
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);

  protected save() {
    const { scene } = this;
    if (!scene) return;
    const start = this.time();
    if (start !== this.oldTime && tooEarly([scene], start)) {
      const values = { time: startText(start) };
      return this.say.alert('AppsForScenePage.wrongTime', 'AppsForScenePage.errorText', values);
    }
    this.saving.edit(scene, () => this.contentOf(scene));
  }

  private contentOf({ homeId = this.home, no_of_apps, isActive, user, actions }: SceneRecord) {
    const days = [...this.days()];
    return {
      ...headFields(this.name(), this.time(), days),
      homeId,
      no_of_apps,
      isActive,
      ...(user?.name && { user: { name: user.name } }),
      actions: actions.map((action) => ({
        ...action,
        ...(action.schedule_scene_type === 'curtain' && { type: 'curtain' }),
        ...(this.isTimed && { days }),
      })),
    };
  }

  protected goToRoomList() {
    if (!this.visit) return;
    const { all_scenes, ind } = this.visit;
    void this.navCtrl.push('RoomListPage', {
      isEdit: ind + 1,
      scene_name: this.name(),
      for: this.isTimed ? this.time() : 'unscheduled',
      all_scenes,
      days: [...this.days()],
      isRoutine: this.isTimed,
    });
  }
}
