import { Component, computed, effect, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { add, trashOutline } from 'ionicons/icons';
import { RoomEntry } from '../core/homes/home-index';
import { sensors } from '../core/automation/triggers';
import { confirmThen } from '../core/dialogs/confirm-then';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { ifGone } from '../core/model/http-error';
import { NamedScene } from '../core/model/scene';
import { Workflow, WorkflowGroup } from '../core/model/workflow';
import { oneRequest } from '../core/pages/attempts';
import { leaving, onScreen } from '../core/pages/leaving';
import { NavService } from '../core/pages/nav.service';
import { onEntry, slidIn } from '../core/pages/on-entry';
import { reading } from '../core/pages/reading';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import { ReadingRow } from '../ui/reading-row';
import { Row } from '../ui/row';
import { NewTriggerPage } from './new-trigger.modal';
import { TriggerCard } from './trigger-card';
import { watchable } from './trigger-rules';
import { WorkflowHistoryPage } from './workflow-history.modal';
import { workflowHome } from './workflow-home';

declare module '../core/pages/page-records' {
  interface PageRecords {
    ConfigWorkflowPage: {
      w_group: string;
      /** The group's room, or nothing. */
      w_room: string;
      /** The tab's own list, and the group's place in it. */
      all_workflows: WorkflowGroup[];
      w_ind: number;
      /** All rooms, as far as they are known. */
      my_sboards: RoomEntry[];
      scenes: NamedScene[];
      /** A group that has just been made begins with its first trigger. */
      is_edit?: boolean;
    };
  }
}

/** The triggers of a workflow group. */
@Component({
  selector: 'page-config-workflow',
  imports: [
    ActionButton,
    IonButton,
    IonContent,
    IonIcon,
    IonList,
    PageHeader,
    ReadingRow,
    Row,
    TranslatePipe,
    TriggerCard,
  ],
  template: `
    <ui-page-header [title]="'ConfigWorkflowPage.title' | translate" [goBack]="goBack">
      @if (visit()?.is_edit) {
        <ion-button class="text" (click)="editWorkflow()">{{
          'common.edit' | translate
        }}</ion-button>
      }
    </ui-page-header>
    <ion-content>
      @if (missing(); as reading) {
        <ion-list><ui-reading-row [of]="reading" /></ion-list>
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
          <workflows-trigger-card
            [trigger]="trigger"
            [home]="home.index()"
            (turned)="disableTrigger(trigger)"
            (edited)="openEditor(trigger)"
            (deleted)="deleteTrigger(trigger)"
            (asked)="goToDetails(trigger)"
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
  protected readonly visit = visitOf('ConfigWorkflowPage');
  protected readonly home = workflowHome(this.visit() ?? { my_sboards: [], scenes: [] });
  protected readonly triggers = reading<Workflow[]>((ok, err) =>
    this.ds.getAllWorkflows(this.visit()!.w_group, ok, err),
  );
  /** What is still to come before the triggers can be shown, or has failed. */
  protected readonly missing = computed(() =>
    this.triggers.value() ? this.home.missing() : this.triggers,
  );
  /** The record is changed in place. */
  private readonly group = () => this.visit()!.all_workflows[this.visit()!.w_ind]!;

  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly confirm = confirmThen();
  private readonly isShown = onScreen('ConfigWorkflowPage');
  private readonly leave = leaving('ConfigWorkflowPage');
  private readonly open = modalOpener();
  private readonly turning = oneRequest();

  constructor() {
    onEntry(() => {
      if (!this.visit()) return;
      this.triggers.load();
      this.home.load();
    });
    if (this.visit()?.is_edit === undefined) this.beginWithTrigger();
  }

  ionViewDidLeave = () => this.events.publish('updateScenes', 'workflows');

  protected goBack = () => this.navCtrl.backTo('ScenesPage', { select: 'workflows' });

  protected editWorkflow() {
    const { all_workflows, w_ind } = this.visit()!;
    void this.navCtrl.push('EditWorkflowPage', { all_workflows, w_ind });
  }

  protected async openEditor(workflow?: Workflow) {
    const { home } = this;
    const group = this.group();
    const room = this.visit()!.w_room;
    if (!sensors.some((sensor) => watchable(sensor, home.index(), room).length)) {
      return this.say.alert('NewTriggerPage.noDevicesHead', 'NewTriggerPage.noDevicesMsg');
    }
    const saved = await this.open<Workflow>({
      component: NewTriggerPage,
      componentProps: { home, group, room, workflow },
      // Whoever taps beside it would lose what he chose.
      backdropDismiss: false,
    });
    if (saved) {
      const others = this.triggers.value() ?? [];
      const isKnown = others.some(({ _id }) => _id === saved._id);
      this.triggers.value.set(
        isKnown ? others.map((one) => (one._id === saved._id ? saved : one)) : [...others, saved],
      );
    }
    // Another phone may have changed them as well.
    this.triggers.load();
  }

  protected disableTrigger({ _id: workflow_id, device_id, enabled }: Workflow) {
    const workflow = { enabled: !enabled };
    this.turning.send(
      (ok, err) => this.ds.postEditWorkflow({ workflow_id, device_id, workflow }, ok, err),
      () => {
        this.say.toast('ConfigWorkflowPage.done');
        this.triggers.value.update((list) =>
          list?.map((one) => (one._id === workflow_id ? { ...one, ...workflow } : one)),
        );
        this.triggers.changed();
      },
      ifGone(() => this.triggers.load()),
    );
  }

  protected deleteTrigger = ({ _id: workflow_id, device_id }: Workflow) =>
    void this.confirm(
      {
        head: 'ConfigWorkflowPage.deleteTrigger',
        text: 'ConfigWorkflowPage.deleteText',
        ok: 'common.delete',
      },
      (ok, err) => this.ds.postDeleteWorkflow({ workflow_id, device_id }, ok, err),
      () => {
        this.triggers.value.update((list) => list?.filter(({ _id }) => _id !== workflow_id));
        this.triggers.changed();
      },
      ifGone(() => this.triggers.load()),
    );

  protected deleteWorkflow() {
    const { w_group, all_workflows } = this.visit()!;
    const gone = () => {
      const place = all_workflows.findIndex(({ _id }) => _id === w_group);
      if (place >= 0) all_workflows.splice(place, 1);
      void this.leave(this.goBack);
    };
    void this.confirm(
      {
        head: 'ConfigWorkflowPage.deleteHead',
        text: 'ConfigWorkflowPage.deletesTriggers',
        ok: 'common.delete',
      },
      (ok, err) => this.ds.postDeleteWorkflowGroup({ group: w_group }, ok, err),
      () => {
        gone();
        this.say.toast('ConfigWorkflowPage.wDeleted');
      },
      ifGone(gone),
    );
  }

  protected goToDetails = ({ _id: wflow }: Workflow) =>
    void this.open({
      component: WorkflowHistoryPage,
      componentProps: { wflow, home: this.home.index() },
    });

  private beginWithTrigger() {
    const arrived = slidIn();
    const waiting = effect(() => {
      if (this.missing()) return;
      waiting.destroy();
      const isEmpty = !this.triggers.value()!.length;
      void arrived.then(() => {
        if (isEmpty && this.isShown()) void this.openEditor();
      });
    });
  }
}
