import { Component, computed, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { isRoutine } from '../core/automation/scenes';
import { Say } from '../core/dialogs/say.service';
import { homeRecords } from '../core/homes/home-records';
import { recordId } from '../core/homes/record-id';
import { shownRecord } from '../core/homes/shown-record';
import { SceneRecord } from '../core/model/scene';
import { editing } from '../core/pages/editing';
import { NavService } from '../core/pages/nav.service';
import { pageParams } from '../core/pages/page-params';
import { EnterClosesKeyboard } from '../ui/enter-closes';
import { Field } from '../ui/field';
import { FormPage } from '../ui/form-page';
import { Row } from '../ui/row';
import { TimeAndDays } from '../ui/time-and-days';
import { tooEarly } from './scene-plan';
import { headFields, headOf, SceneHead, sceneSaving } from './scene-saving';
import { startText } from './start-text';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    EditScenePage: { id: string };
  }
}

/** Changes the name of a scene or routine, and when a routine runs; what it does is changed by rooms. */
@Component({
  selector: 'page-edit-scene',
  imports: [
    EnterClosesKeyboard,
    Field,
    FormPage,
    IonList,
    IonListHeader,
    Row,
    TimeAndDays,
    TranslatePipe,
  ],
  template: `
    <ui-form-page
      [title]="'EditScenePage.title' | translate"
      [submitLabel]="'EditScenePage.save' | translate"
      [canSubmit]="isComplete()"
      [busy]="saving.busy()"
      (submitted)="save()"
    >
      <ion-list>
        <ion-list-header>{{ 'EditScenePage.details' | translate }}</ion-list-header>
        <ui-field
          autocapitalize="words"
          enterKeyHint="done"
          enterCloses
          [label]="'EditScenePage.sceneName' | translate"
          [value]="head().name"
          (valueChange)="head.change({ name: $event })"
        />
      </ion-list>
      <p class="quiet">{{ 'EditScenePage.nameSuggestion' | translate }}</p>
      @if (isTimed()) {
        <ui-time-and-days
          [label]="'EditScenePage.time' | translate"
          [time]="head().start"
          (timeChange)="head.change({ start: $event })"
          [days]="head().days"
          (daysChange)="head.change({ days: [...$event] })"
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
  private readonly visit = pageParams('EditScenePage');
  private readonly scene = shownRecord('EditScenePage', 'scenes', () => this.visit()?.id);
  protected readonly isTimed = computed(() => isRoutine(this.scene() ?? {}));
  protected readonly head = editing((): SceneHead => {
    const scene = this.scene();
    return scene ? headOf(scene) : { name: '', start: '', days: [] };
  });
  /** A routine without days would never run. */
  protected readonly isComplete = computed(() => {
    const { name, days } = this.head();
    return !!name && (!this.isTimed() || days.length > 0);
  });
  protected readonly saving = sceneSaving('EditScenePage');

  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);

  constructor() {
    homeRecords(['scenes'], 60_000);
  }

  protected save() {
    const scene = this.scene();
    if (!scene) return;
    const { start } = this.head.changes();
    if (start && tooEarly([scene], start)) {
      const values = { time: startText(start) };
      return this.say.alert('AppsForScenePage.wrongTime', 'AppsForScenePage.errorText', values);
    }
    this.saving.edit(recordId(scene), (newest) => this.contentOf(newest));
  }

  private contentOf({ homeId, no_of_apps, isActive, user, actions }: SceneRecord) {
    const head = this.head();
    return {
      ...headFields(head),
      ...(homeId && { homeId }),
      no_of_apps,
      isActive,
      ...(user?.name && { user: { name: user.name } }),
      actions: actions.map((action) => ({
        ...action,
        ...(action.schedule_scene_type === 'curtain' && { type: 'curtain' }),
        ...(this.isTimed() && { days: head.days }),
      })),
    };
  }

  protected goToRoomList() {
    const visit = this.visit();
    if (visit) void this.navCtrl.push('RoomListPage', { ...visit, changes: this.head.changes() });
  }
}
