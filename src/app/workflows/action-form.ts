/*
 * Takes the user through one action in stages: first its type, then a room and a target where the
 * type has them, then the values for that target, or two texts for a notification. All state lives
 * in the draft model; computed signals derive the rooms, targets and dimmer steps from it, and the
 * template reveals the next field as soon as the draft allows it. Choosing a type starts a new
 * draft, while the other fields merge their change into the present one. The parent hears of each
 * edit at once, so the save button only has to set isOpen to false.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';
import { HomeIndex } from '../core/homes/home-index';
import { Say } from '../core/dialogs/say.service';
import { ActionButton } from '../ui/action-button';
import { Choice } from '../ui/prompts/pick-one';
import { Select } from '../ui/select';
import {
  ActionDraft,
  ActionType,
  isActionComplete,
  maxTextLength,
  newActionDraft,
  targetsInRoom,
} from './action-draft';
import { ActionValues } from './action-values';

/** Labels of the target field, and texts for rooms without such a target. */
const targetTexts: Partial<Record<ActionType, { label: string; none: string }>> = {
  switch: { label: 'NewTriggerPage.switch', none: 'common.noSwitchesAvailable' },
  regulate: { label: 'NewTriggerPage.switch', none: 'common.noSwitchesAvailable' },
  ir: { label: 'NewTriggerPage.remote', none: 'common.noRemotesAvailable' },
  curtain: { label: 'NewTriggerPage.curtain', none: 'NewTriggerPage.noCurtains' },
  scene: { label: 'NewTriggerPage.scene', none: 'NewTriggerPage.noScenes' },
};

/** The form for one action of a trigger. */
@Component({
  selector: 'workflows-action-form',
  imports: [ActionButton, ActionValues, IonItem, IonTextarea, Select, TranslatePipe],
  template: `
    @let action = draft();
    <ui-select
      translateLabels
      [class.highlighted]="highlighted() && !action.type"
      [label]="'NewTriggerPage.actionType' | translate"
      [placeholder]="'common.select' | translate"
      [choices]="types"
      [value]="action.type"
      (chosen)="setType($event)"
    />
    @if (targetTexts(); as target) {
      @if (action.type !== 'scene') {
        @if (home().rooms.size) {
          <ui-select
            [lines]="action.roomId ? undefined : 'none'"
            [label]="'NewTriggerPage.room' | translate"
            [placeholder]="'common.select' | translate"
            [choices]="rooms()"
            [value]="action.roomId"
            (chosen)="change({ roomId: $event, targetId: undefined })"
          />
        } @else {
          <ion-item>{{ 'common.noRooms' | translate }}</ion-item>
        }
      }
      @if (action.type === 'scene' || action.roomId) {
        @if (targetChoices().length) {
          <ui-select
            [lines]="hasTarget() ? undefined : 'none'"
            [label]="target.label | translate"
            [placeholder]="'common.select' | translate"
            [choices]="targetChoices()"
            [value]="action.targetId"
            (chosen)="change({ targetId: $event })"
          />
        } @else {
          <ion-item>
            <span class="quiet">{{ target.none | translate }}</span>
          </ion-item>
        }
      }
    }
    @if (hasTarget()) {
      <workflows-action-values
        [dimmerSteps]="dimmerSteps()"
        [draft]="action"
        (changed)="change($event)"
      />
    }
    @if (action.type === 'notification') {
      <ion-item>
        <ion-textarea
          labelPlacement="stacked"
          [label]="'NewTriggerPage.notificationHead' | translate"
          [rows]="3"
          [maxlength]="maxTextLength"
          [value]="action.heading"
          (ionInput)="change({ heading: $event.detail.value ?? '' })"
        />
      </ion-item>
      <ion-item>
        <ion-textarea
          labelPlacement="stacked"
          [label]="'NewTriggerPage.notificationBody' | translate"
          [rows]="6"
          [maxlength]="maxTextLength"
          [value]="action.message"
          (ionInput)="change({ message: $event.detail.value ?? '' })"
        />
      </ion-item>
    }
    @if (action.type) {
      <ui-action-button
        [label]="'NewTriggerPage.saveAction' | translate"
        [disabled]="!isComplete(action)"
        (click)="draft.set({ ...action, isOpen: false })"
      />
    }
  `,
  styles: `
    :host {
      display: block;
      border-top: 1px solid var(--hairline);
      --ion-item-background: none;
      --value-weight: 600;
    }
    ion-item:has(+ ui-action-button) {
      --inner-border-width: 0;
    }
    .highlighted {
      animation: point 350ms 700ms 2;
    }
    @keyframes point {
      50% {
        --ion-item-background: var(--gold);
      }
    }
    ui-action-button {
      padding: 0 var(--space-3);
    }
  `,
})
export class ActionForm {
  /**
   * Replaced as a whole and never mutated, because the computed signals below and the parent
   * notice only a new object. Setting it emits draftChange, with which ActionList puts the edit
   * into its array.
   */
  readonly draft = model.required<ActionDraft>();
  readonly home = input.required<HomeIndex>();
  /** Flashes the type field to show the next step. */
  readonly highlighted = input(false);

  private readonly say = inject(Say);
  /**
   * A template reaches only the members of its component, so the imported function is exposed
   * here. It decides whether the save button is enabled.
   */
  protected readonly isComplete = isActionComplete;
  protected readonly maxTextLength = maxTextLength;
  /**
   * These labels are translation keys, which is why their select carries translateLabels. Rooms
   * and targets come with finished names, and their selects go without it.
   */
  protected readonly types: Choice<ActionType>[] = [
    { label: 'NewTriggerPage.switchAction', value: 'switch' },
    { label: 'NewTriggerPage.regulateAction', value: 'regulate' },
    { label: 'NewTriggerPage.remoteAction', value: 'ir' },
    { label: 'NewTriggerPage.curtainAction', value: 'curtain' },
    { label: 'NewTriggerPage.notificationAction', value: 'notification' },
    { label: 'NewTriggerPage.sceneAction', value: 'scene' },
  ];
  /**
   * Undefined for a notification and as long as no type is chosen, since the table has no entry
   * for either; the template then skips room and target altogether. The bare name inside the arrow
   * is the table at the top, not this field.
   */
  protected readonly targetTexts = computed(() => targetTexts[this.draft().type!]);
  /**
   * A room whose name is missing or empty gets a translated substitute, so its row is not blank.
   */
  protected readonly rooms = computed(() =>
    Array.from(this.home().rooms.values(), ({ room_id, room_name }) => ({
      label: room_name || this.say.translate('NewTriggerPage.none'),
      value: room_id,
    })),
  );
  /**
   * An empty result makes the template show the type's "none" text in place of a select.
   */
  protected readonly targetChoices = computed(() =>
    targetsInRoom(this.draft(), this.home()).map(({ id, name }) => ({ label: name, value: id })),
  );
  /**
   * Tests whether the target is among the choices offered now, not merely whether an id is set. A
   * draft with an id that is not on offer keeps the value fields hidden until a listed target is
   * picked. It also holds for a chosen scene, for which ActionValues has no fields and shows
   * nothing.
   */
  protected readonly hasTarget = computed(() =>
    this.targetChoices().some(({ value }) => value === this.draft().targetId),
  );
  /**
   * Falls back to 5 when no target is chosen, when the target is not a switch or when the switch
   * has no number of steps.
   */
  protected readonly dimmerSteps = computed(
    () => this.home().switches.get(this.draft().targetId ?? '')?.dimming_steps ?? 5,
  );

  /**
   * stored comes last in the spread, so any edit clears it, whatever the changes contain. Fields
   * that depend on each other have to be passed together: choosing a room sends targetId:
   * undefined along, or the target of the former room would stay.
   */
  protected change = (changes: Partial<ActionDraft>) =>
    this.draft.update((draft) => ({ ...draft, ...changes, stored: undefined }));

  /**
   * Carries over only the room. Everything else comes from newActionDraft, so target, values and
   * texts entered for the former type are not taken along.
   */
  protected setType = (type: ActionType) =>
    this.draft.set(newActionDraft(this.draft().roomId, type));
}
