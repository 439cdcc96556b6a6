import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { createOnce } from '../core/homes/create-once';
import { workflowType } from '../core/automation/triggers';
import { WorkflowGroups } from '../core/automation/workflow-groups';
import { AlertService } from '../core/dialogs/alert.service';
import { closeModalWhenGone, onModalBackKey, modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { RecordList } from '../core/homes/record-list';
import { Err, onNotFound } from '../core/model/http-error';
import { Workflow } from '../core/model/workflow';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { formDraft } from '../core/pages/form-draft';
import { Request } from '../core/requests';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import {
  toWorkflowAction,
  ActionDraft,
  findUnpairedRemote,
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

interface TriggerDraft {
  /** What is compared with what has a meaning only together. */
  when: Omit<Condition, 'device'>;
  device: TriggerDevice | undefined;
  actions: readonly ActionDraft[];
}

/** Makes a trigger, or changes one: when it acts, and what it does then. Answers what was saved. */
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
          [plans]="draft().actions"
          (plansChange)="draft.change({ actions: $event })"
        />
        <ui-action-button
          [kind]="hasOpenForm() ? 'other' : 'main'"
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
  /** Id of its group. */
  readonly group = input.required<string>();
  /** The trigger that is changed. */
  readonly workflow = input<Workflow>();
  /** All triggers of the group. */
  readonly triggers = input.required<RecordList<Workflow>>();

  protected readonly isConditionComplete = isConditionComplete;
  private readonly records = inject(HomeRecords);
  protected readonly home = this.records.index;
  private readonly groups = inject(WorkflowGroups).list;
  protected readonly roomId = computed(() => this.groups.find(this.group())?.room_id?._id ?? '');
  /** The trigger as it is known now. */
  private readonly record = computed(
    () => this.triggers().find(this.workflow()?._id) ?? this.workflow(),
  );
  private readonly recordedDraft = computed((): TriggerDraft => {
    const record = this.record();
    // The home may be read again meanwhile; what was chosen stays.
    return untracked(() => {
      const [home, room] = [this.home(), this.roomId()];
      const { device, ...when }: Condition = record ? toCondition(record, home, room) : {};
      const actions = record?.w_actions.map((action) => toActionDraft(action, home)) ?? [];
      return { when, device: device, actions: actions.length ? actions : [newActionDraft(room)] };
    });
  });
  protected readonly draft = formDraft(this.recordedDraft);
  /** Whether the device that it watches has left the home: then another one is to be chosen. */
  private readonly isDeviceGone = computed(() => {
    const device = this.draft.changes().device?.id ?? this.record()?.device_id;
    return !!device && this.records.isGone('devices', device);
  });
  protected readonly condition = computed((): Condition => {
    const { when, device } = this.draft();
    return { ...when, device: this.isDeviceGone() ? undefined : device };
  });
  protected readonly hasOpenForm = computed(() =>
    this.draft().actions.some(({ isOpen }) => isOpen),
  );
  protected readonly hasChosenValue = signal(false);
  private readonly saving = exclusiveRequest();
  private readonly creating = createOnce<Workflow>(
    () => this.triggers().value(),
    (cloud, ok, err) => cloud.getAllWorkflows(this.group(), ok, err),
  );
  protected readonly isSaving = computed(() => this.saving.busy() || this.creating.busy());

  private readonly alerts = inject(AlertService);
  private readonly ds = inject(DataService);
  private readonly validator = inject(TriggerValidator);
  private readonly say = inject(Say);
  private readonly close = modalCloser();

  constructor() {
    onModalBackKey(() => this.dismiss());
    // Its page leaves, too, and says why.
    effect(() => {
      if (this.groups.isGone(this.group())) void this.close();
    });
    closeModalWhenGone(() => {
      const id = this.workflow()?._id;
      return id && this.triggers().isGone(id) ? 'Gone.trigger' : undefined;
    });
    effect(() => {
      if (this.isDeviceGone()) untracked(() => this.say.longToast('Gone.device'));
    });
  }

  protected changeCondition = ({ device, ...when }: Condition) =>
    this.draft.change({ when, device });

  /** Asks before anything is lost. */
  protected dismiss() {
    // What is being saved is still to be shown in the list.
    if (this.isSaving()) return;
    if (!hasComparison(this.condition())) return void this.close();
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
    const isTouched = this.draft().actions.some(({ type }) => type);
    if (!isTouched) void this.close();
  }

  protected save() {
    const condition = this.checkDraft();
    if (!condition) return;
    const { _id: workflow_id } = this.workflow() ?? {};
    let saved = this.toWorkflow(condition);
    const done = (_id: string) => {
      const { enabled = true } = this.record() ?? {};
      return this.close({ ...saved, ...this.groupHours(), _id, enabled });
    };
    const failed: Err = (failure) => {
      this.validator.reset();
      this.records.refresh(['devices']);
      onNotFound(() => void this.reload())(failure);
    };
    const send: Request<string> = async (ok, err) => {
      if (!(await this.reload())) return err();
      // Another phone may have changed what the user has not.
      const newest = this.checkDraft();
      if (!newest || !(await this.validator.validate(newest, workflow_id))) return err();
      saved = this.toWorkflow(newest);
      const { device_id, ...workflow } = saved;
      const { wd_id } = newest.device;
      const body = { device_id, wd_id, workflow: { ...workflow, ...this.groupHours() } };
      if (!workflow_id) return this.ds.postCreateWorkflow(body, ({ _id }) => ok(_id), err);
      const home_id = this.records.home();
      this.ds.postEditWorkflow({ workflow_id, home_id, ...body }, () => ok(workflow_id), err);
    };
    if (workflow_id) this.saving.send(send, done, failed);
    else this.creating.send(saved, send, done, failed);
  }

  /** Another phone may have changed the group and its triggers, or deleted them: then this leaves by itself. */
  private async reload(): Promise<boolean> {
    const id = this.workflow()?._id;
    const triggers = this.triggers();
    await Promise.all([
      new Promise((done) => this.groups.load(done)),
      id && new Promise((done) => triggers.load(done)),
    ]);
    const isKnown = !!this.groups.find(this.group());
    if (!isKnown && !this.groups.isGone(this.group())) this.say.toast('common.notLoaded');
    return isKnown && !(id && triggers.isGone(id));
  }

  /** When it acts, if all is there that it needs; else the user reads what is missing. */
  private checkDraft(): CompleteCondition | undefined {
    const condition = this.condition();
    const isReady = this.checkActions();
    if (isConditionComplete(condition)) return isReady ? condition : undefined;
    this.say.alert('common.error', 'NewTriggerPage.noTriggerDevice');
    return undefined;
  }

  private checkActions(): boolean {
    const actions = this.draft().actions;
    const home = this.home();
    for (const [place, { isOpen }] of actions.entries()) {
      const values = { number: place + 1 };
      if (isOpen) this.say.alert('NewTriggerPage.saveAll', 'NewTriggerPage.saveFirst', values);
    }
    const unpaired = actions.flatMap((plan) => findUnpairedRemote(plan, home) ?? []);
    for (const { name } of unpaired) {
      this.say.alert('NewTriggerPage.noPaired', 'NewTriggerPage.noPairedText', { name });
    }
    return !this.hasOpenForm() && !unpaired.length;
  }

  /** The group's, which each of its triggers has too. */
  private groupHours() {
    const { starts_at = 0, ends_at = 0 } = this.groups.find(this.group()) ?? {};
    return { starts_at, ends_at };
  }

  private toWorkflow({ sensor, comparison, value, device }: CompleteCondition) {
    return {
      w_type: workflowType(sensor, comparison),
      trigger_value: value,
      w_group: this.group(),
      w_actions: this.draft().actions.map((plan) =>
        toWorkflowAction(plan, this.home(), this.records.home()),
      ),
      sensor_no: device.outputNo,
      device_id: device.id,
    };
  }
}
