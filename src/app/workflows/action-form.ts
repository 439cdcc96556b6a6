import { Component, computed, input, model } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';
import { HomeIndex } from '../core/automation/home-index';
import { ActionButton } from '../ui/action-button';
import { ActionPlan, ActionType, isComplete, longestText, newPlan, targetsOf } from './action-plan';
import { ActionValues } from './action-values';

/** What the target of each type is called, and what is said when the room has none. */
const targets: Partial<Record<ActionType, { label: string; none: string }>> = {
  switch: { label: 'NewTriggerPage.switch', none: 'common.noSwitchesAvailable' },
  regulate: { label: 'NewTriggerPage.switch', none: 'common.noSwitchesAvailable' },
  ir: { label: 'NewTriggerPage.remote', none: 'common.noRemotesAvailable' },
  curtain: { label: 'NewTriggerPage.curtain', none: 'NewTriggerPage.noCurtains' },
  scene: { label: 'NewTriggerPage.scene', none: 'NewTriggerPage.noScenes' },
};

/** One action of a trigger while the user chooses what it does. */
@Component({
  selector: 'workflows-action-form',
  imports: [
    ActionButton,
    ActionValues,
    IonItem,
    IonSelect,
    IonSelectOption,
    IonTextarea,
    TranslatePipe,
  ],
  template: `
    @let now = plan();
    <ion-item [class.pointed]="pointed() && !now.type">
      <ion-select
        interface="action-sheet"
        [label]="'NewTriggerPage.actionType' | translate"
        [cancelText]="'common.cancel' | translate"
        [placeholder]="'common.select' | translate"
        [value]="now.type"
        (ionChange)="setType($event.detail.value)"
      >
        @for (type of types; track type.value) {
          <ion-select-option [value]="type.value">{{ type.name | translate }}</ion-select-option>
        }
      </ion-select>
    </ion-item>
    @if (target(); as target) {
      @if (now.type !== 'scene') {
        <ion-item>
          @if (home().rooms.size) {
            <ion-select
              interface="action-sheet"
              [label]="'NewTriggerPage.room' | translate"
              [cancelText]="'common.cancel' | translate"
              [placeholder]="'common.select' | translate"
              [value]="now.room"
              (ionChange)="change({ room: $event.detail.value, target: undefined })"
            >
              @for (room of home().rooms.values(); track room.room_id) {
                <ion-select-option [value]="room.room_id">{{
                  room.room_name || ('NewTriggerPage.none' | translate)
                }}</ion-select-option>
              }
            </ion-select>
          } @else {
            {{ 'common.noRooms' | translate }}
          }
        </ion-item>
      }
      @if (now.type === 'scene' || now.room) {
        <ion-item>
          @if (offered().length) {
            <ion-select
              interface="action-sheet"
              [label]="target.label | translate"
              [cancelText]="'common.cancel' | translate"
              [placeholder]="'common.select' | translate"
              [value]="now.target"
              (ionChange)="change({ target: $event.detail.value })"
            >
              @for (one of offered(); track one.id) {
                <ion-select-option [value]="one.id">{{ one.name }}</ion-select-option>
              }
            </ion-select>
          } @else {
            <span class="quiet">{{ target.none | translate }}</span>
          }
        </ion-item>
      }
    }
    @if (isTargeted()) {
      <workflows-action-values [steps]="steps()" [plan]="now" (changed)="change($event)" />
    }
    @if (now.type === 'notification') {
      <ion-item>
        <ion-textarea
          labelPlacement="stacked"
          [label]="'NewTriggerPage.notificationHead' | translate"
          [rows]="3"
          [maxlength]="longestText"
          [value]="now.heading"
          (ionInput)="change({ heading: $event.detail.value ?? '' })"
        />
      </ion-item>
      <ion-item>
        <ion-textarea
          labelPlacement="stacked"
          [label]="'NewTriggerPage.notificationBody' | translate"
          [rows]="6"
          [maxlength]="longestText"
          [value]="now.message"
          (ionInput)="change({ message: $event.detail.value ?? '' })"
        />
      </ion-item>
    }
    @if (now.type) {
      <ui-action-button
        [label]="'NewTriggerPage.saveAction' | translate"
        [disabled]="!isComplete(now)"
        (click)="plan.set({ ...now, isOpen: false })"
      />
    }
  `,
  styles: `
    :host {
      display: block;
      border-top: 1px solid var(--hairline);
    }
    ion-item {
      --background: none;
      --border-radius: 0;
    }
    ion-item:has(+ ui-action-button) {
      --inner-border-width: 0;
    }
    .pointed {
      animation: point 350ms 700ms 2;
    }
    @keyframes point {
      50% {
        --background: var(--gold);
      }
    }
    ion-select::part(text) {
      font-weight: 600;
    }
    ui-action-button {
      padding: 0 var(--space-3);
    }
  `,
})
export class ActionForm {
  readonly plan = model.required<ActionPlan>();
  readonly home = input.required<HomeIndex>();
  /** Flashes twice where the type is chosen. */
  readonly pointed = input(false);

  protected readonly isComplete = isComplete;
  protected readonly longestText = longestText;
  protected readonly types: { value: ActionType; name: string }[] = [
    { value: 'switch', name: 'NewTriggerPage.switchAction' },
    { value: 'regulate', name: 'NewTriggerPage.regulateAction' },
    { value: 'ir', name: 'NewTriggerPage.remoteAction' },
    { value: 'curtain', name: 'NewTriggerPage.curtainAction' },
    { value: 'notification', name: 'NewTriggerPage.notificationAction' },
    { value: 'scene', name: 'NewTriggerPage.sceneAction' },
  ];
  protected readonly target = computed(() => targets[this.plan().type!]);
  protected readonly offered = computed(() => targetsOf(this.plan(), this.home()));
  protected readonly isTargeted = computed(() =>
    this.offered().some(({ id }) => id === this.plan().target),
  );
  protected readonly steps = computed(
    () => this.home().switches.get(this.plan().target ?? '')?.dimming_steps ?? 5,
  );

  protected change = (changes: Partial<ActionPlan>) =>
    this.plan.update((plan) => ({ ...plan, ...changes, stored: undefined }));

  protected setType = (type: ActionType) => this.plan.set(newPlan(this.plan().room, type));
}
