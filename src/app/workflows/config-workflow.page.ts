/*
 * Shows the triggers of one workflow group and lets the user add, edit, switch, delete them or
 * delete the whole group. The group id comes from the page parameters; the triggers are loaded for
 * it, while devices, remotes and scenes come from the home's records. Trigger cards appear once
 * these four lists have values. Accepted changes are written into the local lists, and entering
 * the page or a due refresh loads the triggers again. A newly created group also gets its editor
 * opened without a tap.
 */
import { Component, computed, effect, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { add, trashOutline } from 'ionicons/icons';
import { triggerSources } from '../core/automation/triggers';
import { WorkflowGroups } from '../core/automation/workflow-groups';
import { confirmAndSend } from '../core/dialogs/confirm-dialog';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { homeRecords } from '../core/homes/home-records';
import { shownListRecord, recordList } from '../core/homes/record-list';
import { Workflow } from '../core/model/workflow';
import { pageVisibility } from '../core/pages/page-closer';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter, whenPageEntered } from '../core/pages/on-page-enter';
import { pageParams } from '../core/pages/page-params';
import { onRefreshDue } from '../core/pages/refresh';
import { optimisticChoice } from '../core/records/optimistic-choice';
import { newestLoader } from '../core/records/save-record';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { NewTriggerPage } from './new-trigger.modal';
import { TriggerCard } from './trigger-card';
import { findTriggerDevices } from './conditions';
import { WorkflowHistoryPage } from './workflow-history.modal';

/**
 * Merges this page's parameters into the shared interface, so that they are typed under the page's
 * name.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** `isNew` opens the editor for the first trigger. */
    ConfigWorkflowPage: { id: string; isNew?: true };
  }
}

/** Lists and edits the triggers of a workflow group. */
@Component({
  selector: 'page-config-workflow',
  imports: [
    ActionButton,
    IonButton,
    IonContent,
    IonIcon,
    IonList,
    PageHeader,
    DataStatusRow,
    Row,
    TranslatePipe,
    TriggerCard,
  ],
  template: `
    <ui-page-header [title]="'ConfigWorkflowPage.title' | translate" [backAction]="goBack">
      @if (params() && !params()?.isNew) {
        <ion-button class="text" (click)="editWorkflow()">{{
          'common.edit' | translate
        }}</ion-button>
      }
    </ui-page-header>
    <ion-content>
      @if (missingList(); as list) {
        <ion-list><ui-data-status-row [data]="list" /></ion-list>
      } @else {
        @let list = triggers.value()!;
        @if (list.length) {
          <h2 class="section-heading">
            {{ 'ConfigWorkflowPage.triggers' | translate }}
            <ion-button
              color="medium"
              fill="clear"
              [attr.aria-label]="'ConfigWorkflowPage.add' | translate"
              (click)="openEditor()"
            >
              <ion-icon slot="icon-only" aria-hidden="true" [icon]="icons.add" />
            </ion-button>
          </h2>
        } @else {
          <ui-action-button [label]="'ConfigWorkflowPage.add' | translate" (click)="openEditor()" />
        }
        @for (trigger of list; track trigger._id) {
          @let enabled = setEnabled.pending(trigger._id) ?? trigger.enabled;
          <workflows-trigger-card
            [trigger]="trigger"
            [enabled]="enabled"
            [home]="home()"
            (toggleEnabled)="setEnabled(trigger._id, !enabled)"
            (edit)="openEditor(trigger)"
            (delete)="deleteTrigger(trigger)"
            (showHistory)="goToDetails(trigger)"
          />
        }
      }
      <ion-list>
        <ui-row
          kind="danger"
          opens="action"
          [icon]="icons.trashOutline"
          [label]="'ConfigWorkflowPage.delete' | translate"
          (click)="deleteWorkflow()"
        />
      </ion-list>
    </ion-content>
  `,
  styles: `
    .section-heading {
      margin-top: 0;

      ion-button {
        width: var(--touch);
        margin-inline-end: -10px;
      }
      ion-icon {
        font-size: 24px;
      }
    }
    ion-list {
      margin-top: var(--space-6);
    }
  `,
})
export class ConfigWorkflowPage {
  protected readonly icons = { add, trashOutline };
  protected readonly params = pageParams('ConfigWorkflowPage');
  /**
   * A function, so that each request uses the parameters of that moment. The fallback is falsy,
   * which `reload` uses to skip loading without a group.
   */
  private readonly id = () => this.params()?.id ?? '';
  private readonly records = homeRecords(['devices', 'remotes', 'scenes']);
  protected readonly home = this.records.index;
  private readonly groups = inject(WorkflowGroups);
  /**
   * An arrow function, because it is handed on as a bare callback and must keep `this`. It must be
   * declared before `group`, whose initializer passes it by value; `navCtrl` may come later, as it
   * is read on the call.
   */
  protected readonly goBack = () => this.navCtrl.backTo('ScenesPage', { select: 'workflows' });
  private readonly group = shownListRecord(
    'ConfigWorkflowPage',
    () => this.groups.list,
    this.id,
    'Gone.workflow',
    this.goBack,
  );

  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly confirm = confirmAndSend();
  private readonly isShown = pageVisibility('ConfigWorkflowPage');
  private readonly open = modalOpener();
  private readonly loadNewest = newestLoader();

  protected readonly triggers = recordList<Workflow>((ok, err) =>
    this.ds.background.getAllWorkflows(this.id(), ok, err),
  );
  /**
   * While a choice is pending, the template shows it in place of the stored `enabled`, so the
   * switch reacts before the cloud has answered.
   */
  protected readonly setEnabled = optimisticChoice<boolean>(this.triggers, {
    send: async (cloud, workflow_id, enabled, ok, err) => {
      // The cloud also stores the device that is sent, which another phone may have changed.
      const newest = (await this.loadNewest(this.triggers)) && this.triggers.find(workflow_id);
      // Nothing is sent if the fresh load failed or the trigger is no longer in the list.
      if (!newest) return err();
      // `workflow` carries just the changed field, while the device id is taken from the fresh
      // record and not from the one on screen.
      const body = { workflow_id, device_id: newest.device_id, workflow: { enabled } };
      cloud.postEditWorkflow(body, ok, err);
    },
    // Every accepted answer updates the list, but the toast is kept for the latest choice, so
    // quick toggling doesn't stack up messages.
    onAccepted: (id, enabled, isLatest) => {
      this.triggers.change(id, { enabled });
      if (isLatest) this.say.toast('ConfigWorkflowPage.done');
    },
  });
  /** The first list that is not loaded yet. */
  protected readonly missingList = computed(() => {
    // An empty array is truthy, so a list that loaded without entries doesn't count as missing.
    // The template relies on this check when it reads `triggers.value()!`.
    const { devices, remotes, scenes } = this.records;
    return [this.triggers, devices, remotes, scenes].find(({ value }) => !value());
  });

  constructor() {
    const reload = () => {
      if (!this.id()) return;
      this.triggers.load();
      this.groups.refresh();
    };
    onPageEnter(reload);
    onRefreshDue(reload);
    // Must be called from the constructor, because `effect` needs Angular's injection context.
    if (this.params()?.isNew) this.openFirstTrigger();
  }

  protected editWorkflow = () => void this.navCtrl.push('EditWorkflowPage', { id: this.id() });

  protected async openEditor(workflow?: Workflow) {
    // Without a known room, the outputs of the home and the sensors in 'others' still count.
    const room = this.group()?.room_id?._id ?? '';
    // Checks all trigger sources first: if none has a device to watch, the editor would have
    // nothing to offer, so an alert is shown.
    if (!triggerSources.some((sensor) => findTriggerDevices(sensor, this.home(), room).length)) {
      return this.say.alert('NewTriggerPage.noDevicesHead', 'NewTriggerPage.noDevicesMsg');
    }
    // Without `workflow` the editor starts a new trigger. It shares this page's trigger list,
    // which is loaded again after `open` resolves, whatever came of the editing.
    await this.open({
      component: NewTriggerPage,
      componentProps: { group: this.id(), workflow, triggers: this.triggers },
    });
    this.triggers.load();
  }

  /**
   * The request needs the device id beside the trigger id. The last two callbacks differ: one
   * changes the local list directly, the other loads it again from the cloud.
   */
  protected deleteTrigger = ({ _id: workflow_id, device_id }: Workflow) =>
    void this.confirm(
      {
        head: 'ConfigWorkflowPage.deleteTrigger',
        text: 'ConfigWorkflowPage.deleteText',
        ok: 'common.delete',
        recordId: workflow_id,
      },
      (ok, err) => this.ds.postDeleteWorkflow({ workflow_id, device_id }, ok, err),
      () => this.triggers.change(workflow_id),
      () => this.triggers.load(),
    );

  protected deleteWorkflow() {
    // Read once before the dialog opens, so that the request and the later change of the list
    // concern the same group, even if the parameters change meanwhile.
    const group = this.id();
    void this.confirm(
      {
        head: 'ConfigWorkflowPage.deleteHead',
        text: 'ConfigWorkflowPage.deletesTriggers',
        ok: 'common.delete',
      },
      (ok, err) => this.ds.postDeleteWorkflowGroup({ group }, ok, err),
      () => {
        this.groups.list.change(group);
        this.say.toast('ConfigWorkflowPage.wDeleted');
      },
      () => this.groups.refresh(),
    );
  }

  protected goToDetails = ({ _id: triggerId }: Workflow) =>
    void this.open({ component: WorkflowHistoryPage, componentProps: { triggerId } });

  private openFirstTrigger() {
    // Taken now, during construction, so that the end of the page transition isn't missed while
    // the lists load.
    const transitionEnd = whenPageEntered();
    // Runs again as the lists arrive, and destroys itself once none is missing, so the editor
    // opens at most once. The callback can use `waiting` because an effect first runs after this
    // call has returned.
    const waiting = effect(() => {
      if (this.missingList()) return;
      waiting.destroy();
      const isEmpty = !this.triggers.value()!.length;
      void transitionEnd.then(() => {
        // Skips the editor if the group has triggers already or if the user left the page during
        // the wait.
        if (isEmpty && this.isShown()) void this.openEditor();
      });
    });
  }
}
