/*
 * Keeps the user's edits as a draft over the recorded scene, so that only the changed fields are
 * saved or passed on. Saving applies them to the newest record rather than to the one shown, moves
 * the actions along with a new start time, and gives up if one would then come too early. Opening
 * the room list saves nothing: the changes travel along as page parameters.
 */
import { Component, computed, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { withCurrentBlasters } from '../core/automation/scene-actions';
import { isRoutine, sceneContent } from '../core/automation/scenes';
import { Say } from '../core/dialogs/say.service';
import { homeRecords } from '../core/homes/home-records';
import { sceneRecordId } from '../core/homes/scene-record-id';
import { shownRecord } from '../core/homes/shown-record';
import { SceneRecord } from '../core/model/scene';
import { formDraft } from '../core/pages/form-draft';
import { NavService } from '../core/pages/nav.service';
import { pageParams } from '../core/pages/page-params';
import { EnterClosesKeyboard } from '../ui/enter-closes-keyboard';
import { Field } from '../ui/field';
import { FormPage } from '../ui/form-page';
import { Row } from '../ui/row';
import { TimeAndDays } from '../ui/time-and-days';
import { findTooEarly, moveWithStart } from './scene-items';
import { basicFields, basicsOf, SceneBasics, sceneSaving } from './scene-saving';
import { formatStartTime } from './format-start-time';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    EditScenePage: { id: string };
  }
}

/**
 * Edits the name of a scene or routine and a routine's time; its actions are edited in
 * RoomListPage.
 */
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
          [value]="basics().name"
          (valueChange)="basics.change({ name: $event })"
        />
      </ion-list>
      <p class="quiet">{{ 'EditScenePage.nameSuggestion' | translate }}</p>
      @if (isRoutine()) {
        <ui-time-and-days
          [label]="'EditScenePage.time' | translate"
          [time]="basics().startTime"
          (timeChange)="basics.change({ startTime: $event })"
          [days]="basics().days"
          (daysChange)="basics.change({ days: [...$event] })"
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
  private readonly params = pageParams('EditScenePage');
  private readonly scene = shownRecord('EditScenePage', 'scenes', () => this.params()?.id);
  /**
   * Without a record the empty object is tested instead, so the check does not fail while there is
   * no scene.
   */
  protected readonly isRoutine = computed(() => isRoutine(this.scene() ?? {}));
  /**
   * The function gives the recorded values that the draft starts from, or empty ones while there
   * is no scene; an empty name keeps the form from being submitted.
   */
  protected readonly basics = formDraft((): SceneBasics => {
    const scene = this.scene();
    return scene ? basicsOf(scene) : { name: '', startTime: '', days: [] };
  });
  /**
   * A routine also needs at least one day. The same condition enables the row that leads to the
   * appliances.
   */
  protected readonly isComplete = computed(() => {
    const { name, days } = this.basics();
    return !!name && (!this.isRoutine() || days.length > 0);
  });
  protected readonly saving = sceneSaving('EditScenePage');

  private readonly navCtrl = inject(NavService);
  private readonly records = homeRecords(['scenes'], 60_000);
  private readonly say = inject(Say);

  protected save() {
    const scene = this.scene();
    // The changes are taken once, at the moment of saving, so further typing does not alter what
    // build applies.
    const changes = this.basics.changes();
    const build = (newest: SceneRecord) => this.applyTo(newest, changes);
    // Without a scene nothing is saved. The remotes are named as related because applyTo looks
    // them up to update the actions.
    if (scene) this.saving.edit(sceneRecordId(scene), build, { related: ['remotes'] });
  }

  /** Undefined, after telling the user, when an action would run before the new start. */
  private applyTo(newest: SceneRecord, changes: Partial<SceneBasics>) {
    // The start time to move from comes from the newest record, since its actions belong to that
    // one and not to the time on screen.
    const recorded = basicsOf(newest);
    // Changed fields win and the others keep their newest values: with only the name changed, a
    // start time altered elsewhere survives.
    const basics = { ...recorded, ...changes };
    const actions = moveWithStart(newest.actions, recorded.startTime, basics.startTime);
    // Runs after the move, so it judges the times that would be saved. It is skipped when the
    // start time is unchanged or empty, so renaming a scene cannot raise this alert.
    if (changes.startTime && findTooEarly([{ actions }], changes.startTime)) {
      const values = { time: formatStartTime(changes.startTime) };
      this.say.alert('AppsForScenePage.wrongTime', 'AppsForScenePage.errorText', values);
      return undefined;
    }
    // The order of the spreads matters: the edited basics override the record, and the moved
    // actions then replace the recorded ones.
    return sceneContent({
      ...newest,
      ...basicFields(basics),
      actions: withCurrentBlasters(actions, (id) => this.records.find('remotes', id)),
    });
  }

  protected goToRoomList() {
    const params = this.params();
    // Spreads the parameters so that the id goes along with the unsaved changes. Without
    // parameters there is no scene to open, so nothing happens.
    if (params)
      void this.navCtrl.push('RoomListPage', { ...params, changes: this.basics.changes() });
  }
}
