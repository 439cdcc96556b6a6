/*
 * Creates a trigger in a workflow group or edits an existing one, in a modal. The stored trigger
 * becomes a draft of a condition and its actions, and the user's changes are tracked apart from
 * it, so that saving can lay them over the newest record. Both ways of saving go through
 * `buildBody`, which loads the groups and devices, checks the draft and asks the validator before
 * a body is sent; creating also checks once before that. On success the list is brought up to date
 * and the modal closes, while failures share one handler.
 */
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { createOnce } from '../core/records/create-once';
import { workflowType } from '../core/automation/triggers';
import { WorkflowGroups } from '../core/automation/workflow-groups';
import { AlertService } from '../core/dialogs/alert.service';
import { closeModalWhenGone, onModalBackKey, modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { RecordList } from '../core/homes/record-list';
import { newestLoader } from '../core/records/save-record';
import { Err, onNotFound } from '../core/model/http-error';
import { Workflow } from '../core/model/workflow';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { formDraft } from '../core/pages/form-draft';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import {
  toWorkflowAction,
  ActionDraft,
  ActionType,
  findUnpairedRemote,
  isTargetGone,
  newActionDraft,
  toActionDraft,
} from './action-draft';
import { TriggerValidator } from './trigger-validator';
import { ActionList } from './action-list';
import { ConditionEditor } from './condition-editor';
import {
  Condition,
  toCondition,
  hasComparison,
  isConditionComplete,
  TriggerDevice,
  CompleteCondition,
} from './conditions';

/**
 * Sent by both the edit and the create request. The device's id stands beside the workflow, so
 * code that writes the result into a list must merge the two, as `saved` does.
 */
interface TriggerBody {
  device_id: string;
  wd_id: string;
  workflow: Omit<Workflow, '_id' | 'enabled' | 'device_id'>;
}

/** For targets that were deleted after the user chose them. */
const goneTexts: Partial<Record<ActionType, string>> = { ir: 'Gone.remote', scene: 'Gone.scene' };

interface TriggerDraft {
  /** One field of the draft, because its parts are valid only together. */
  when: Omit<Condition, 'device'>;
  device: TriggerDevice | undefined;
  actions: readonly ActionDraft[];
}

/** Creates or edits a trigger in the given list. */
@Component({
  selector: 'page-new-trigger',
  imports: [
    ActionButton,
    IonButton,
    IonContent,
    PageHeader,
    ActionList,
    TranslatePipe,
    ConditionEditor,
  ],
  providers: [TriggerValidator],
  template: `
    <ui-page-header [title]="'NewTriggerPage.title' | translate" [back]="false">
      <ion-button class="text" (click)="dismiss()">{{ 'common.close' | translate }}</ion-button>
    </ui-page-header>
    <ion-content class="narrow">
      <workflows-condition-editor
        [home]="home()"
        [roomId]="roomId()"
        [editedTrigger]="workflow()"
        [condition]="condition()"
        (conditionChange)="changeCondition($event)"
        (valueChosen)="hasChosenValue.set(true)"
        (cancelled)="closeIfUntouched()"
      />
      @if (isConditionComplete(condition())) {
        <workflows-action-list
          [home]="home()"
          [roomId]="roomId()"
          [highlighted]="hasChosenValue() && draft().actions.length === 1"
          [actions]="draft().actions"
          (actionsChange)="draft.change({ actions: $event })"
        />
        <ui-action-button
          [kind]="hasOpenForm() ? 'secondary' : 'primary'"
          [label]="'common.save' | translate"
          [busy]="isSaving()"
          (click)="save()"
        />
      }
    </ion-content>
  `,
  styles: `
    ion-content > ui-action-button {
      margin-top: var(--space-6);
    }
  `,
})
export class NewTriggerPage {
  readonly group = input.required<string>();
  /** The trigger to edit; undefined for a new one. */
  readonly workflow = input<Workflow>();
  readonly triggers = input.required<RecordList<Workflow>>();

  protected readonly isConditionComplete = isConditionComplete;
  private readonly records = inject(HomeRecords);
  protected readonly home = this.records.index;
  private readonly groups = inject(WorkflowGroups).list;
  protected readonly roomId = computed(() => this.groups.find(this.group())?.room_id?._id ?? '');
  /**
   * The list's copy wins over the input, so a reloaded trigger shows up here. The input still
   * serves when the list does not hold it.
   */
  private readonly record = computed(
    () => this.triggers().find(this.workflow()?._id) ?? this.workflow(),
  );
  private readonly recordedDraft = computed((): TriggerDraft => {
    const record = this.record();
    // Untracked, so that a reload of the home does not reset the form.
    return untracked(() => {
      const home = this.home();
      const roomId = this.roomId();
      // Without a record both parts start out empty.
      const { device, ...when }: Condition = record ? toCondition(record, home, roomId) : {};
      const actions = record?.w_actions.map((action) => toActionDraft(action, home)) ?? [];
      // The form needs at least one action to fill in: two stored actions give two drafts, none
      // gives one new draft.
      return { when, device, actions: actions.length ? actions : [newActionDraft(roomId)] };
    });
  });
  protected readonly draft = formDraft(this.recordedDraft);
  /** Whether the watched device was removed from the home, so that another one must be chosen. */
  private readonly isDeviceGone = computed(() => {
    // A device the user has just chosen counts before the recorded one, so choosing a replacement
    // ends the gone state. With neither, the result is false.
    const device = this.draft.changes().device?.id ?? this.record()?.device_id;
    return !!device && this.records.isGone('devices', device);
  });
  /**
   * Goes through `conditionOf`, so a removed device counts as not chosen, and the template hides
   * the actions and the save button until another is picked.
   */
  protected readonly condition = computed(() => this.conditionOf(this.draft()));
  protected readonly hasOpenForm = computed(() =>
    this.draft().actions.some(({ isOpen }) => isOpen),
  );
  protected readonly hasChosenValue = signal(false);
  private readonly saving = exclusiveRequest();
  private readonly creating = createOnce<Workflow>(
    () => this.triggers().value(),
    (cloud, ok, err) => cloud.getAllWorkflows(this.group(), ok, err),
  );
  /**
   * Editing runs through `saving` and creating through `creating`, so both must be asked.
   */
  protected readonly isSaving = computed(() => this.saving.busy() || this.creating.busy());

  private readonly alerts = inject(AlertService);
  private readonly ds = inject(DataService);
  private readonly validator = inject(TriggerValidator);
  private readonly say = inject(Say);
  private readonly close = modalCloser();
  private readonly loadNewest = newestLoader();

  constructor() {
    onModalBackKey(() => this.dismiss());
    // The page behind this modal closes as well and shows the reason.
    effect(() => {
      if (this.groups.isGone(this.group())) void this.close();
    });
    closeModalWhenGone(() => {
      // A new trigger has no id and therefore cannot be gone.
      const id = this.workflow()?._id;
      return id && this.triggers().isGone(id) ? 'Gone.trigger' : undefined;
    });
    effect(() => {
      // Untracked, so that signals read while the toast is made cannot run the effect again and
      // repeat the message.
      if (this.isDeviceGone()) untracked(() => this.say.longToast('Gone.device'));
    });
  }

  /**
   * Reverses the merge in `conditionOf`: the device goes back to its own field and the rest to
   * `when`, in a single change.
   */
  protected changeCondition = ({ device, ...when }: Condition) =>
    this.draft.change({ when, device });

  /** Asks whether to save the changes first. A save that is under way goes on after closing. */
  protected dismiss() {
    // Without a comparison there is too little to save, so the question is skipped.
    if (this.isSaving() || !hasComparison(this.condition())) return void this.close();
    void this.alerts.showConfirmWithCustomButtons(
      this.say.translate('NewTriggerPage.discardChange'),
      this.say.translate('NewTriggerPage.saveTrigger'),
      [
        { text: this.say.translate('common.save'), handler: () => this.save() },
        { text: this.say.translate('NewTriggerPage.discard'), handler: () => void this.close() },
      ],
    );
  }

  protected closeIfUntouched() {
    // One action with a type is enough to keep the modal open.
    const isTouched = this.draft().actions.some(({ type }) => type);
    if (!isTouched) void this.close();
  }

  protected save() {
    // As of the tap: the form can be changed while the newest records are loaded.
    const changes = this.draft.changes();
    // A function, because the record may be newer at each call. If only the actions were changed,
    // `when` and `device` follow the newest record while the actions stay as they were at the tap.
    const newestDraft = () => ({ ...this.recordedDraft(), ...changes });
    // Held for the whole save, so that the handlers work on the list it began with.
    const triggers = this.triggers();
    const workflow_id = this.workflow()?._id;
    // Serves both paths. The devices are refreshed after any failure; the groups and triggers are
    // loaded again through `onNotFound`.
    const failed: Err = (failure) => {
      this.validator.reset();
      this.records.refresh(['devices']);
      onNotFound(() => {
        this.groups.load();
        triggers.load();
      })(failure);
    };
    if (workflow_id) {
      const home_id = this.records.home();
      const request = triggers.save(workflow_id, {
        // Takes no record as argument, since `recordedDraft` looks it up in the list itself.
        build: () => this.buildBody(newestDraft),
        send: (cloud, body, ok, err) =>
          cloud.postEditWorkflow({ workflow_id, home_id, ...body }, ok, err),
      });
      const saved = ({ device_id, workflow }: TriggerBody) => {
        triggers.change(workflow_id, { ...workflow, device_id });
        return this.close();
      };
      return this.saving.send(request, saved, failed);
    }
    // Checked before anything is loaded, so an incomplete form is answered at once. `buildBody`
    // repeats the check with the newest records.
    const draft = newestDraft();
    const condition = this.checkDraft(draft);
    if (!condition) return;
    const content = this.toWorkflow(condition, draft);
    this.creating.send(
      content,
      async (ok, err) => {
        // Built from the loaded records, so it may differ from `content`, which was made at the
        // tap.
        const body = await this.buildBody(newestDraft);
        // Without a body nothing is posted, and `err` gets no failure because the user has already
        // been told.
        if (body) this.ds.postCreateWorkflow(body, ({ _id }) => ok(_id), err);
        else err();
      },
      (_id) => {
        // The list may hold the new trigger already, for example after a reload, so it is added
        // only if its id is absent.
        if (!triggers.find(_id))
          triggers.add({ ...content, ...this.groupHours(), _id, enabled: true });
        return this.close();
      },
      failed,
    );
  }

  /** The request's body, checked with the newest records; undefined when that tells the user of a problem. */
  private async buildBody(newestDraft: () => TriggerDraft): Promise<TriggerBody | undefined> {
    // Started before the groups are awaited, so that both loads run side by side. Both must end
    // before the draft is read, because the checks depend on them.
    const devicesLoaded = new Promise((done) => this.records.devices.load(done));
    if (!(await this.loadNewest(this.groups))) return undefined;
    await devicesLoaded;
    // The page behind this modal says so.
    if (this.groups.isGone(this.group())) return undefined;
    // Read after the loads; an earlier draft could still hold outdated fields of the record.
    const draft = newestDraft();
    const condition = this.checkDraft(draft);
    // The order matters: the validator is asked only about a condition that passed the local
    // check.
    if (!condition || !(await this.validator.validate(condition, this.workflow()?._id)))
      return undefined;
    const { device_id, ...workflow } = this.toWorkflow(condition, draft);
    // Goes into the request alone; `saved` does not write it to the list.
    const { wd_id } = condition.device;
    return { device_id, wd_id, workflow: { ...workflow, ...this.groupHours() } };
  }

  /** Returns the condition if the draft is complete, otherwise tells the user what is missing. */
  private checkDraft(draft: TriggerDraft): CompleteCondition | undefined {
    const condition = this.conditionOf(draft);
    // Runs before the condition is tested, so problems with the actions are reported even when the
    // device is missing as well.
    const isReady = this.checkActions(draft);
    if (isConditionComplete(condition)) return isReady ? condition : undefined;
    this.say.alert('common.error', 'NewTriggerPage.noTriggerDevice');
    return undefined;
  }

  /**
   * The one place where a removed device is dropped, for the template as well as for saving. The
   * rest of the condition stays, so the user has to choose just the device again.
   */
  private conditionOf = ({ when, device }: TriggerDraft): Condition => ({
    ...when,
    device: device && this.records.isGone('devices', device.id) ? undefined : device,
  });

  /**
   * Works in two stages: a gone target ends the check at once, whereas open actions and unpaired
   * remotes are all collected and reported together.
   */
  private checkActions({ actions }: TriggerDraft): boolean {
    const home = this.home();
    // Open drafts are left to the loop below, which reports them anyway. Drafts with `stored` set
    // do not block saving over a missing target.
    const gone = actions.find(
      (draft) => !draft.stored && !draft.isOpen && isTargetGone(draft, home),
    );
    if (gone) {
      const opened = { ...gone, targetId: undefined, isOpen: true };
      // Maps over the form as it is now, not over the checked draft, so edits made during loading
      // are kept. The gone action is found by identity, and the others pass through as the same
      // objects.
      this.draft.change({
        actions: this.draft().actions.map((draft) => (draft === gone ? opened : draft)),
      });
      this.say.longToast(goneTexts[gone.type!] ?? 'Gone.device');
      return false;
    }
    for (const [index, { isOpen }] of actions.entries()) {
      // The message counts from one: the action at index 0 is number 1.
      const values = { number: index + 1 };
      if (isOpen) this.say.alert('NewTriggerPage.saveAll', 'NewTriggerPage.saveFirst', values);
    }
    // The empty array makes `flatMap` skip actions without a problem, so results of undefined and
    // one remote leave a list with that remote.
    const unpaired = actions.flatMap((draft) => findUnpairedRemote(draft, home) ?? []);
    for (const { name } of unpaired) {
      this.say.alert('NewTriggerPage.noPaired', 'NewTriggerPage.noPairedText', { name });
    }
    return !actions.some(({ isOpen }) => isOpen) && !unpaired.length;
  }

  /** Each trigger also stores the hours of its group. */
  private groupHours() {
    // The hours fall back to 0 when the group is not in the list.
    const { starts_at = 0, ends_at = 0 } = this.groups.find(this.group()) ?? {};
    return { starts_at, ends_at };
  }

  /**
   * Leaves out the hours, which both callers add from `groupHours`. The device's id is included
   * for the local list, and `buildBody` takes it out again.
   */
  private toWorkflow(
    { sensor, comparison, value, device }: CompleteCondition,
    { actions }: TriggerDraft,
  ) {
    return {
      w_type: workflowType(sensor, comparison),
      trigger_value: value,
      w_group: this.group(),
      w_actions: actions.map((draft) => toWorkflowAction(draft, this.home(), this.records.home())),
      sensor_no: device.outputNo,
      device_id: device.id,
    };
  }
}
