import {
  Component,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  Signal,
  signal,
  untracked,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { creation } from '../core/homes/creation';
import { workflowType } from '../core/automation/triggers';
import { WorkflowGroups } from '../core/automation/workflow-groups';
import { AlertService } from '../core/dialogs/alert.service';
import { modalBackKey, modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { Err, ifGone } from '../core/model/http-error';
import { Workflow } from '../core/model/workflow';
import { oneRequest } from '../core/pages/attempts';
import { answerOf, Request } from '../core/requests';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import { actionOf, ActionPlan, unpairedRemote, newPlan, planOf } from './action-plan';
import { DeviceRules } from './device-rules';
import { PlannedActions } from './planned-actions';
import { TriggerCondition } from './trigger-condition';
import {
  Condition,
  conditionOf,
  isTold,
  isWhole,
  WholeCondition,
  withNewest,
} from './trigger-rules';

/** Makes a trigger, or changes one: when it acts, and what it does then. Answers what was saved. */
@Component({
  selector: 'page-new-trigger',
  imports: [
    ActionButton,
    IonButton,
    IonContent,
    PageHeader,
    PlannedActions,
    TranslatePipe,
    TriggerCondition,
  ],
  providers: [DeviceRules],
  template: `
    <ui-page-header [title]="'NewTriggerPage.title' | translate" [back]="false">
      <ion-button class="text" (click)="dismiss()">{{ 'common.close' | translate }}</ion-button>
    </ui-page-header>
    <ion-content class="narrow">
      <workflows-trigger-condition
        [home]="home()"
        [room]="room()"
        [own]="workflow()"
        [(condition)]="condition"
        (valued)="isValued.set(true)"
        (gaveUp)="leaveUntouched()"
      />
      @if (isWhole(condition())) {
        <workflows-planned-actions
          [home]="home()"
          [room]="room()"
          [pointed]="isValued() && plans().length === 1"
          [(plans)]="plans"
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
  /** The triggers of the group, as far as they are known. */
  readonly others = input.required<Signal<Workflow[] | undefined>>();

  protected readonly isWhole = isWhole;
  private readonly records = inject(HomeRecords);
  protected readonly home = this.records.index;
  private readonly groups = inject(WorkflowGroups).list;
  protected readonly room = computed(() => this.groups.find(this.group())?.room_id?._id ?? '');
  // The home may be read again meanwhile; what was chosen stays.
  protected readonly condition = linkedSignal((): Condition => {
    const workflow = this.workflow();
    return workflow ? untracked(() => conditionOf(workflow, this.home(), this.room())) : {};
  });
  protected readonly plans = linkedSignal((): readonly ActionPlan[] => {
    const actions = this.workflow()?.w_actions ?? [];
    return untracked(() =>
      actions.length
        ? actions.map((action) => planOf(action, this.home()))
        : [newPlan(this.room())],
    );
  });
  protected readonly hasOpenForm = computed(() => this.plans().some(({ isOpen }) => isOpen));
  protected readonly isValued = signal(false);
  private readonly saving = oneRequest();
  private readonly making = creation<Workflow>(
    () => this.others()(),
    (cloud, ok, err) => cloud.getAllWorkflows(this.group(), ok, err),
  );
  protected readonly isSaving = computed(() => this.saving.busy() || this.making.busy());

  private readonly alerts = inject(AlertService);
  private readonly ds = inject(DataService);
  private readonly rules = inject(DeviceRules);
  private readonly say = inject(Say);
  private readonly close = modalCloser();

  constructor() {
    modalBackKey(() => this.dismiss());
    // Its page leaves, too, and says why.
    effect(() => {
      if (this.groups.isGone(this.group())) void this.close();
    });
  }

  /** Asks before anything is lost. */
  protected dismiss() {
    // What is being saved is still to be shown in the list.
    if (this.isSaving()) return;
    if (!isTold(this.condition())) return void this.close();
    void this.alerts.showConfirmWithCustomButtons(
      this.say.text('NewTriggerPage.discardChange'),
      this.say.text('NewTriggerPage.saveTrigger'),
      [
        { text: this.say.text('common.save'), handler: () => this.save() },
        { text: this.say.text('NewTriggerPage.discard'), handler: () => void this.close() },
      ],
    );
  }

  protected leaveUntouched() {
    const isTouched = this.plans().some(({ type }) => type);
    if (!isTouched) void this.close();
  }

  protected save() {
    const condition = this.condition();
    const isReady = this.checkActions();
    if (!isWhole(condition)) {
      return this.say.alert('common.error', 'NewTriggerPage.noTriggerDevice');
    }
    if (!isReady) return;
    let planned = this.planned(condition);
    const opened = this.workflow();
    const { _id: workflow_id, enabled = true } = opened ?? {};
    const done = (_id: string) => this.close({ ...planned, ...this.hours(), _id, enabled });
    const failed: Err = (failure) => {
      this.rules.forget();
      ifGone(() => {
        // Without a trigger of its own it is the group that is gone.
        if (!workflow_id) return this.groups.load();
        this.say.gone('Gone.trigger');
        return this.close();
      })(failure);
    };
    const send: Request<string> = async (ok, err) => {
      if (!(await this.rules.allow(condition, workflow_id))) return err();
      if (!(await this.renewGroup())) return err();
      if (opened) {
        const newest = await this.newest(opened);
        if (!newest) return err();
        planned = withNewest(planned, opened, newest);
      }
      const { device_id, ...workflow } = planned;
      const wd_id = this.records.find('devices', device_id)?.wd_id ?? condition.watched.wd_id;
      const body = { device_id, wd_id, workflow: { ...workflow, ...this.hours() } };
      if (!workflow_id) return this.ds.postCreateWorkflow(body, ({ _id }) => ok(_id), err);
      const home_id = this.records.home();
      this.ds.postEditWorkflow({ workflow_id, home_id, ...body }, () => ok(workflow_id), err);
    };
    if (workflow_id) this.saving.send(send, done, failed);
    else this.making.send(planned, send, done, failed);
  }

  /** Another phone may have changed the group's hours, or deleted it: then this leaves by itself. */
  private async renewGroup(): Promise<boolean> {
    await new Promise<void>((done) => this.groups.load(done));
    const isKnown = !!this.groups.find(this.group());
    if (!isKnown && !this.groups.isGone(this.group())) this.say.toast('common.notLoaded');
    return isKnown;
  }

  /** The trigger as the cloud has it now. It refuses the change of a deleted one, which says enough. */
  private async newest(opened: Workflow): Promise<Workflow | undefined> {
    const all = await answerOf<Workflow[]>((ok, err) =>
      this.ds.getAllWorkflows(this.group(), ok, err),
    );
    return all && (all.find(({ _id }) => _id === opened._id) ?? opened);
  }

  private checkActions(): boolean {
    const plans = this.plans();
    const home = this.home();
    for (const [place, { isOpen }] of plans.entries()) {
      const values = { number: place + 1 };
      if (isOpen) this.say.alert('NewTriggerPage.saveAll', 'NewTriggerPage.saveFirst', values);
    }
    const unpaired = plans.flatMap((plan) => unpairedRemote(plan, home) ?? []);
    for (const { name } of unpaired) {
      this.say.alert('NewTriggerPage.noPaired', 'NewTriggerPage.noPairedText', { name });
    }
    return !this.hasOpenForm() && !unpaired.length;
  }

  /** The group's, which each of its triggers has too. */
  private hours() {
    const { starts_at = 0, ends_at = 0 } = this.groups.find(this.group()) ?? {};
    return { starts_at, ends_at };
  }

  private planned({ sensor, comparison, value, watched }: WholeCondition) {
    return {
      w_type: workflowType(sensor, comparison),
      trigger_value: value,
      w_group: this.group(),
      w_actions: this.plans().map((plan) => actionOf(plan, this.home(), this.records.home())),
      sensor_no: watched.no,
      device_id: watched.id,
    };
  }
}
