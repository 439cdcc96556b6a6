/*
 * Shows the scenes tab as two segments and sends the user's taps to the cloud or to other pages. A
 * first tap on a card selects it through selectedId, which makes the card show its buttons; these
 * then run the scene, switch the routine or open the details. Running a scene is a plain request
 * with a busy mark, while switching a routine shows the wanted state at once and corrects the
 * local record after the cloud accepts it. Lists, segment and online state come from ScenesState.
 */
import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { WorkflowGroup } from '../core/model/workflow';
import { exclusiveRequestPerId } from '../core/pages/exclusive-request';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { optimisticChoice } from '../core/records/optimistic-choice';
import { DataService } from '../core/rest/data.service';
import { NotificationsModals } from '../notifications/notifications.modals';
import { FloatingButton } from '../ui/floating-button';
import { EmptyState } from '../ui/empty-state';
import { NotificationBell } from '../ui/notification-bell';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { RetryPanel } from '../ui/retry-panel';
import { ScenePill } from '../ui/scene-pill';
import { Sentence } from '../ui/sentence';
import { AddMenu } from './add-menu';
import type { SceneKind } from './create-scene.page';
import { ActionCard } from './action-card';
import { RoutineTile } from './routine-tile';
import { SceneCard, ScenesState, Segment } from './scenes-state';
import { WorkflowGroupList } from './workflow-group-list';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /**
     * With select the tab opens on the workflows; without parameters it keeps the segment it had.
     */
    ScenesPage: { select?: 'workflows' } | undefined;
  }
}

/** The tab with the home's scenes, routines and workflows. */
@Component({
  selector: 'page-scenes',
  imports: [
    FloatingButton,
    AddMenu,
    EmptyState,
    IonContent,
    IonLabel,
    IonList,
    IonSegment,
    IonSegmentButton,
    ActionCard,
    NotificationBell,
    PageHeader,
    DataStatusRow,
    RetryPanel,
    RoutineTile,
    ScenePill,
    Sentence,
    TranslatePipe,
    WorkflowGroupList,
  ],
  providers: [ScenesState],
  template: `
    <ui-page-header [title]="'ScenesPage.scenes' | translate" [isTabRoot]="true" [back]="false">
      @if (state.isOnline()) {
        <ui-notification-bell
          [label]="'HomePage.notifications' | translate"
          [count]="notifications.unseenCount()"
          (click)="notifications.openNotifications()"
        />
      }
    </ui-page-header>
    @if (state.isOnline()) {
      <ion-content (click)="nullifySelected($event)">
        <ion-segment [value]="state.segment()" (ionChange)="segmentChanged($event.detail.value)">
          <ion-segment-button value="scenes">
            <ion-label>{{ 'ScenesPage.scenes' | translate }}</ion-label>
          </ion-segment-button>
          <ion-segment-button value="workflows">
            <ion-label>{{ 'ScenesPage.workflows' | translate }}</ion-label>
          </ion-segment-button>
        </ion-segment>
        @if (state.segment() === 'workflows') {
          <scenes-workflow-group-list
            [groups]="state.workflowGroups"
            (chosen)="goToWorkflow($event)"
          />
        } @else {
          @if (state.routines().length) {
            <h2 class="section-heading">{{ 'ScenesPage.routines' | translate }}</h2>
            <div class="small routines tiles">
              @for (card of state.routines(); track card.id) {
                @let isActive = setActive.pending(card.id) ?? card.record.isActive;
                <scenes-action-card
                  [name]="card.name"
                  [isSelected]="selectedId() === card.id"
                  [actionLabel]="(isActive ? 'ScenesPage.stop' : 'ScenesPage.play') | translate"
                  (actionClick)="toggleRoutine(card.id, !isActive)"
                  (detailsClick)="goToDetails(card)"
                >
                  <scenes-routine-tile
                    [name]="card.name"
                    [isActive]="isActive"
                    [progress]="card.progress"
                    [count]="card.record.no_of_apps"
                    [startTime]="card.record"
                    (click)="selectedId.set(card.id)"
                  />
                </scenes-action-card>
              }
            </div>
          }
          @if (state.scenes().length) {
            <h2 class="section-heading">{{ 'ScenesPage.scenes' | translate }}</h2>
            <div class="devices scenes tiles">
              @for (card of state.scenes(); track card.id) {
                <scenes-action-card
                  [name]="card.name"
                  [isSelected]="selectedId() === card.id"
                  [actionLabel]="'ScenesPage.play' | translate"
                  (actionClick)="triggerScene(card)"
                  (detailsClick)="goToDetails(card)"
                >
                  <ui-scene-pill
                    [name]="card.name"
                    [applianceCount]="card.record.no_of_apps"
                    [busy]="triggering.busy().has(card.id)"
                    (click)="selectedId.set(card.id)"
                  />
                </scenes-action-card>
              }
            </div>
          }
          @if (!state.routines().length && !state.scenes().length) {
            @switch (state.sceneList.status()) {
              @case ('loading') {
                <div class="small tiles" role="status">
                  @for (tile of [1, 2, 3, 4, 5, 6]; track tile) {
                    <div class="tile waiting"></div>
                  }
                </div>
              }
              @case ('failed') {
                <ion-list><ui-data-status-row [data]="state.sceneList" /></ion-list>
              }
              @default {
                <ui-empty-state [heading]="'ScenesPage.nothing' | translate">
                  <p><ui-sentence [text]="{ key: 'ScenesPage.sceneText' }" /></p>
                  <p><ui-sentence [text]="{ key: 'ScenesPage.routineText' }" /></p>
                </ui-empty-state>
              }
            }
          }
        }
        @if (state.home()) {
          @if (state.segment() === 'workflows') {
            <ui-floating-button
              slot="fixed"
              [label]="'common.add' | translate"
              (click)="goToCreateWorkflow()"
            />
          } @else {
            <scenes-add-menu slot="fixed" (chosen)="goToCreateScene($event)" />
          }
        }
      </ion-content>
    } @else {
      <ion-content class="narrow">
        <ui-retry-panel
          [label]="'ScenesPage.retry' | translate"
          [note]="'ScenesPage.switchOff' | translate"
        />
      </ion-content>
    }
  `,
  styles: `
    .scenes {
      --keys: column;
    }
    ion-segment {
      position: sticky;
      z-index: 2;
      top: 0;
      margin-bottom: var(--space-4);
    }
    .section-heading:first-of-type {
      margin-top: 0;
    }
    @media (min-width: 651px) {
      .routines {
        grid-template-columns: repeat(6, minmax(0, 1fr));
      }
    }
    p {
      margin: var(--space-3) 0 0;
    }
  `,
})
export class ScenesPage {
  /**
   * The component provides ScenesState itself, so the segment and lists belong to this page
   * instance. This field must stay above setActive, whose initializer already reads
   * state.sceneList.
   */
  protected readonly state = inject(ScenesState);
  /** Id of the card that shows its buttons. */
  protected readonly selectedId = signal<string | undefined>(undefined);
  /**
   * Busy ids are kept per scene, so the template marks just the pill whose own id is in the busy
   * set.
   */
  protected readonly triggering = exclusiveRequestPerId();
  /** Activates or deactivates a routine. */
  protected readonly setActive = optimisticChoice<boolean>(this.state.sceneList, {
    // The first argument and the name of the id field differ by kind: routines send true with
    // scheduleSceneId and the wanted isActive, scenes send false with sceneId and no state.
    send: (cloud, scheduleSceneId, isActive, ok, err) =>
      cloud.postTriggerScene(true, { isActive, scheduleSceneId }, ok, err),
    // Writes each accepted state into the local record, but shows a message only if isLatest
    // holds. If play and then stop are tapped quickly, an answer to play that is no longer the
    // latest changes the record silently, and the answer to stop brings the one message. The
    // callback uses say, which is declared further down; that works because it runs long after the
    // fields are set.
    onAccepted: (id, isActive, isLatest) => {
      this.state.changeScene(id, { isActive });
      if (isLatest) this.say.toast(isActive ? 'ScenesPage.sActivated' : 'ScenesPage.sDeActivated');
    },
  });

  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  protected readonly notifications = inject(NotificationsModals);

  constructor() {
    // Ionic can keep a tab page alive between visits, so resetting the selection and reading the
    // parameters belongs to each entry and not to the constructor itself.
    onPageEnter(() => {
      this.selectedId.set(undefined);
      if (this.navCtrl.takeParams('ScenesPage')?.select) this.state.showSegment('workflows');
    });
  }

  /**
   * Ionic finds this lifecycle hook by its name, so it must not be renamed. It clears the
   * selection on leaving, so that no card is still open when the page slides back into view.
   */
  ionViewDidLeave = () => this.selectedId.set(undefined);

  protected segmentChanged(segment: unknown) {
    // The selected card may not exist in the other segment, and it should not reappear opened when
    // the user returns.
    this.selectedId.set(undefined);
    // Ionic types the event value loosely. The cast holds as long as the segment buttons in the
    // template carry exactly the values 'scenes' and 'workflows'.
    this.state.showSegment(segment as Segment);
  }

  /** Deselects the card on a tap outside the cards. */
  protected nullifySelected({ target }: Event) {
    // A tap on a pill or tile first sets selectedId and then bubbles up to the content, which
    // calls this method. Because closest() starts at the tapped element and walks upwards, it
    // finds the surrounding card and the new selection survives; without this check every
    // selection would be undone by the same tap.
    if (!(target as Element).closest('scenes-action-card')) this.selectedId.set(undefined);
  }

  protected triggerScene({ id }: SceneCard) {
    // Closes the card before the request starts, so its buttons are hidden while the pill shows
    // the busy state.
    this.selectedId.set(undefined);
    // The callbacks are, in order, the request, what follows success and what follows failure. The
    // id ties the busy mark to this scene.
    this.triggering.send(
      id,
      (ok, err) => this.ds.postTriggerScene(false, { sceneId: id }, ok, err),
      () => this.say.toast('ScenesPage.sActivated'),
      // After a failure the cloud's state is unknown: the request may have arrived.
      () => this.state.sceneList.load(),
    );
  }

  /**
   * Takes the wanted state, not the current one. The template negates what it shows, which is the
   * pending choice if there is one and otherwise the record: with a record of false and a pending
   * true the button says stop, and a tap passes false. The template needs ?? for this, since a
   * pending false must win over a record of true.
   */
  protected toggleRoutine(id: string, isActive: boolean) {
    this.selectedId.set(undefined);
    this.setActive(id, isActive);
  }

  /**
   * Hands over just the id, so the details page does not depend on this card object. The void
   * drops the result of push, as nothing here waits for the navigation.
   */
  protected goToDetails = ({ id }: SceneCard) => void this.navCtrl.push('SceneDetailsPage', { id });

  /**
   * The chosen kind travels under the key _for, which is part of the parameters of
   * CreateScenePage.
   */
  protected goToCreateScene = (_for: SceneKind) =>
    void this.navCtrl.push('CreateScenePage', { _for });

  protected goToCreateWorkflow = () => void this.navCtrl.push('CreateWorkflowPage');

  /**
   * The group's _id is renamed, because ConfigWorkflowPage gets its parameter as id.
   */
  protected goToWorkflow = ({ _id: id }: WorkflowGroup) =>
    void this.navCtrl.push('ConfigWorkflowPage', { id });
}
