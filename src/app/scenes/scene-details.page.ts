/*
 * Shows the record whose id is in the page params and starts what can be done with it. Nothing is
 * rendered until `scene` has a value; `isRoutine` then decides the rest. A routine gets its start
 * time, days and history, while a scene gets the Siri key on iOS and the NFC key elsewhere. The
 * handlers receive the scene from the template, derive its id with `sceneRecordId` and pass that
 * on to a service or page; only deletion also updates the home's records from here.
 */
import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { alarmOutline, chevronForward, micOutline, trashOutline } from 'ionicons/icons';
import { idFields, isRoutine, sceneName } from '../core/automation/scenes';
import { homeRecords } from '../core/homes/home-records';
import { sceneRecordId } from '../core/homes/scene-record-id';
import { shownRecord } from '../core/homes/shown-record';
import { SiriShortcutsService } from '../core/devices/siri-shortcuts.service';
import { confirmAndSend } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { tolvanesTimeToString } from '../core/utils/time';
import { SceneRecord } from '../core/model/scene';
import { NavService } from '../core/pages/nav.service';
import { pageParams } from '../core/pages/page-params';
import { DataService } from '../core/rest/data.service';
import { Phone } from '../platform/phone/phone';
import { SchedulesModals } from '../schedules/schedules.modals';
import { ActionButton } from '../ui/action-button';
import { DayChips } from '../ui/day-chips';
import { HomeTimeZone } from '../ui/home-time-zone';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { NfcModals } from '../nfc/nfc.modals';
import { ActionTimeline } from './action-timeline';

/**
 * Adds this page's params to the shared interface, so that `pageParams('SceneDetailsPage')` is
 * typed. This merging exists for the type checker only and adds nothing at run time.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    SceneDetailsPage: { id: string };
  }
}

/** Shows the actions of a scene or routine; edits, deletes and links it. */
@Component({
  selector: 'page-scene-details',
  imports: [
    ActionButton,
    ActionTimeline,
    DataStatusRow,
    DayChips,
    HomeTimeZone,
    IonButton,
    IonContent,
    IonIcon,
    IonList,
    PageHeader,
    TranslatePipe,
  ],
  template: `
    @if (scene(); as scene) {
      @let timed = isRoutine(scene);
      @let title = timed ? 'SceneDetailsPage.routineDetails' : 'SceneDetailsPage.sceneDetails';
      <ui-page-header [title]="title | translate">
        <ion-button class="text" (click)="goToEdit(scene)">{{
          'common.edit' | translate
        }}</ion-button>
      </ui-page-header>
      <ion-content class="narrow">
        @if (!timed && isIos) {
          <ui-action-button
            kind="secondary"
            [label]="'SceneDetailsPage.addToSiri' | translate"
            (click)="addToSiri(scene)"
          >
            <ion-icon aria-hidden="true" [icon]="icons.micOutline" />
          </ui-action-button>
        }
        <header>
          <h2>{{ nameOf(scene) }}</h2>
          <button
            type="button"
            [attr.aria-label]="'common.delete' | translate"
            (click)="deleteScene(scene)"
          >
            <ion-icon aria-hidden="true" [icon]="icons.trashOutline" />
          </button>
        </header>
        <p class="quiet">
          @if (scene.user?.name; as name) {
            {{ 'SceneDetailsPage.by' | translate: { name } }}
          } @else {
            {{ 'SceneDetailsPage.byUnknown' | translate }}
          }
        </p>
        @if (timed) {
          <section>
            @if (startText(scene); as time) {
              <div>
                <ion-icon aria-hidden="true" [icon]="icons.alarmOutline" />
                {{ 'SceneDetailsPage.startsAt' | translate: { time } }}
              </div>
              <ui-home-time-zone />
            }
            @if (scene.days; as days) {
              <ui-day-chips [readonly]="true" [days]="days" />
            }
          </section>
        }
        <scenes-action-timeline
          [actions]="scene.actions"
          [count]="scene.no_of_apps"
          [isRoutine]="timed"
        />
        @if (failedList(); as list) {
          <ion-list><ui-data-status-row [data]="list" /></ion-list>
        }
        @if (timed) {
          <ui-action-button
            kind="secondary"
            [label]="'SceneDetailsPage.history' | translate"
            (click)="goToHistory(scene)"
          >
            <ion-icon aria-hidden="true" [flipRtl]="true" [icon]="icons.chevronForward" />
          </ui-action-button>
        } @else if (!isIos) {
          <ui-action-button
            kind="secondary"
            [label]="'SceneDetailsPage.addnfc' | translate"
            (click)="addToNFC(scene)"
          />
        }
      </ion-content>
    }
  `,
  styles: `
    header {
      display: flex;
      align-items: flex-start;
      justify-content: space-between;
    }
    h2 {
      min-width: 0;
      margin: var(--space-1) 0;
      font: var(--type-title);
      overflow-wrap: anywhere;
    }
    button {
      flex: none;
      width: var(--touch);
      height: var(--touch);
      margin-inline-end: -10px;
      background: none;
      font-size: 24px;
      color: var(--danger);
    }
    p {
      margin: 0 0 var(--space-4);
    }
    section {
      display: grid;
      gap: var(--space-3);
      padding: var(--space-4);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
    }
    ui-action-button ion-icon {
      margin-inline-start: var(--space-2);
    }
    div {
      display: flex;
      align-items: center;
      gap: var(--space-3);

      ion-icon {
        font-size: 22px;
        color: var(--text-quiet);
      }
    }
  `,
})
export class SceneDetailsPage {
  /**
   * Imported functions and icons are held as members because a template can reach only what its
   * class exposes.
   */
  protected readonly isRoutine = isRoutine;
  protected readonly nameOf = sceneName;
  protected readonly icons = { alarmOutline, chevronForward, micOutline, trashOutline };
  /**
   * Read once, when the page is created. It keeps the Siri and NFC keys apart, so a scene never
   * shows both.
   */
  protected readonly isIos = inject(Phone).kind === 'ios';
  private readonly params = pageParams('SceneDetailsPage');
  /**
   * The `scenes` list is changed or refreshed after a deletion; the other two are watched by
   * `failedList`.
   */
  private readonly records = homeRecords(['scenes', 'devices', 'remotes']);
  /**
   * The id is passed as a function, so it is read from the params when needed and not fixed at
   * construction, when they may still be undefined.
   */
  protected readonly scene = shownRecord('SceneDetailsPage', 'scenes', () => this.params()?.id);
  /** The first list of names that failed to load. */
  protected readonly failedList = computed(() => {
    const { devices, remotes } = this.records;
    // A failed list of remotes matters only if some action is an infrared one; a scene of switches
    // alone shows no row for it. Until the scene is there this is undefined, and only the devices
    // are checked. Devices come first, so if both lists failed, theirs is the one shown.
    const hasRemotes = this.scene()?.actions.some(({ actionType }) => actionType === 'irAction');
    return [devices, ...(hasRemotes ? [remotes] : [])].find(
      ({ status: state }) => state() === 'failed',
    );
  });

  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly schedules = inject(SchedulesModals);
  private readonly siriShortcutsService = inject(SiriShortcutsService);
  private readonly nfc = inject(NfcModals);
  private readonly confirm = confirmAndSend();

  protected startText = ({ hour, mins = 0 }: SceneRecord) =>
    hour === undefined ? '' : tolvanesTimeToString(100 * hour + mins);

  /**
   * Hands over the id alone, not the record, so the edit page has to look the scene up itself.
   */
  protected goToEdit = (scene: SceneRecord) =>
    void this.navCtrl.push('EditScenePage', { id: sceneRecordId(scene) });

  /**
   * `is_routine` can be fixed to true because the template offers the history for routines only.
   */
  protected goToHistory = (scene: SceneRecord) =>
    void this.schedules.openHistory({ id: sceneRecordId(scene), is_routine: true });

  /**
   * Reached only for a scene, and only where the phone is not an iOS one. The request names the
   * scene by its id and carries none of its actions.
   */
  protected addToNFC = (scene: SceneRecord) =>
    this.nfc.writeTag({ mode: 'scene', scene_id: sceneRecordId(scene), writeFlag: true });

  /**
   * The title and the spoken phrase are the same translated text with the scene's name in it. All
   * texts are translated here and handed over as finished strings, whereas the payload refers to
   * the scene by id and so does not depend on its name.
   */
  protected addToSiri(scene: SceneRecord) {
    const sceneId = sceneRecordId(scene);
    const values = { scene: sceneName(scene) };
    const title = this.say.translate('VoiceShortcut.playScene', values);
    const successTxt = this.say.translate('SceneDetailsPage.played', values);
    // The same id serves as the shortcut's identifier and as the payload, so adding the same scene
    // again uses the same identifier.
    void this.siriShortcutsService.presentSiriShortcut({
      persistentIdentifier: sceneId,
      title,
      userInfo: { type: 'scene', payload: { sceneId }, successTxt },
      suggestedInvocationPhrase: title,
    });
  }

  /**
   * Hands `confirm` four things in a fixed order: the texts of the question, the request, what to
   * do on success and what to do on failure. Success reports the one id as changed in `scenes`,
   * whereas failure reloads the whole list.
   */
  protected deleteScene(scene: SceneRecord) {
    // Taken from the scene that was on screen when the key was tapped, so the success callback
    // still names that record even if the page's `scene` has changed by the time the reply
    // arrives.
    const id = sceneRecordId(scene);
    void this.confirm(
      {
        head: 'SceneDetailsPage.confirmDelete',
        text: 'SceneDetailsPage.deleteText',
        ok: 'common.delete',
      },
      (ok, err) => this.ds.postDeleteScene(isRoutine(scene), idFields(scene), ok, err),
      () => this.records.change('scenes', id),
      // After a failure the cloud's state is unknown: the request may have arrived.
      () => this.records.refresh(['scenes']),
    );
  }
}
