/*
 * Lists the home's remotes so that keys can be picked from each, either for the custom remote or
 * for the dashboard's shortcuts; `params().shortcuts` decides which. A tap on a row opens the key
 * list with a selection object that writes to `keyGroups` or `shortcuts`, and the row's
 * description follows from the same signal. Shortcuts are stored as they are ticked, so only the
 * custom remote has a save button. Saving first drops groups of deleted remotes, then merges the
 * edits with the cloud's current remote and sends the result.
 */
import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { homeRecords } from '../../core/homes/home-records';
import { leaveWhenHomeChanges } from '../../core/homes/leave-when-home-changes';
import { RecordEdit, recordSaver } from '../../core/records/save-record';
import { keyText } from '../../core/infrared/key-text';
import { CustomRemote, IrAppliance, KeyGroup, RemoteShortcut } from '../../core/model/infrared';
import { cloudData } from '../../core/pages/cloud-data';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { NavService } from '../../core/pages/nav.service';
import { pageParams } from '../../core/pages/page-params';
import { answerOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { PageHeader } from '../../ui/page-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { Row } from '../../ui/row';
import { RemotesModals } from '../remotes.modals';
import { CustomRemoteDetails } from './custom-remote-loader';
import { customRemoteSelection, shortcutSelectionFactory } from './key-selection';
import { toKeyGroups, mergeKeyGroups } from './merge-key-groups';

declare module '../../core/pages/page-params-types' {
  interface PageParams {
    RemotesListPage:
      | {
          /** Edits the given custom remote of the home, or creates one. */
          shortcuts?: false;
          /**
           * Left out when the home has none yet; the edit then starts from an empty selection.
           */
          customRemote?: CustomRemoteDetails;
        }
      | {
          /** Edits the dashboard's remote shortcuts, in the given array. */
          shortcuts: true;
          /**
           * The selection changes this array in place, so the caller must pass the one it shows,
           * not a copy.
           */
          remote_shortcuts: RemoteShortcut[];
        };
  }
}

/** Without `remote`, the home has no custom remote yet. */
interface CurrentRemote {
  remote?: CustomRemoteDetails;
}

/** Lists the home's remotes to select keys of them, for the custom remote or the dashboard. */
@Component({
  selector: 'page-remotes-list',
  imports: [IonButton, IonContent, IonList, PageHeader, DataStatusRow, Row, TranslatePipe],
  template: `
    <ui-page-header [title]="'RemotesListPage.title' | translate">
      @if (!params()?.shortcuts) {
        <ion-button class="text" [disabled]="save.busy()" (click)="save()">
          {{ 'common.save' | translate }}
        </ion-button>
      }
    </ui-page-header>
    <ion-content>
      <ion-list>
        @let appliances = remotes.value()?.appliances ?? [];
        @for (appliance of appliances; track appliance._id) {
          <ui-row
            opens="page"
            [label]="appliance.name"
            [description]="selectedKeyNames(appliance._id)"
            [value]="appliance.room_id?.name"
            (click)="goToKeysList(appliance)"
          />
        }
        <ui-data-status-row [data]="remotes" [itemCount]="appliances.length" />
      </ion-list>
    </ion-content>
  `,
})
export class RemotesListPage {
  protected readonly params = pageParams('RemotesListPage');
  private readonly records = homeRecords(['remotes'], 60_000);
  protected readonly remotes = this.records.remotes;
  private readonly home = this.records.home();
  private readonly ds = inject(DataService).background;
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly createShortcutSelection = shortcutSelectionFactory();

  /** Unlike `params`, does not notify when the page is entered again with the same ones. */
  private readonly distinctParams = computed(() => this.params());
  /**
   * Goes through `distinctParams` because `keyGroups` is linked to this signal: a notification for
   * unchanged params would reset it and lose the user's unsaved edits.
   */
  private readonly customRemote = computed(() => {
    const params = this.distinctParams();
    return params?.shortcuts ? undefined : params?.customRemote;
  });
  /** The edited keys; the original is needed to merge changes of others. */
  private readonly keyGroups = linkedSignal<KeyGroup[]>(() => toKeyGroups(this.customRemote()));
  /**
   * Edits change the array in place and return the same reference. With the default equality the
   * signal would see no change and the row descriptions would stay stale, so `equal` reports a
   * difference every time.
   */
  private readonly shortcuts = linkedSignal<RemoteShortcut[]>(
    () => {
      const params = this.distinctParams();
      return params?.shortcuts ? params.remote_shortcuts : [];
    },
    { equal: () => false },
  );

  /** A home has only one custom remote: another phone may have created or changed it. */
  private readonly current = cloudData<CurrentRemote>((ok, err) =>
    this.ds.getCustomRemote(
      this.home,
      ([first]) =>
        first
          ? this.ds.getCustomRemoteinDetail(this.home, first._id, (remote) => ok({ remote }), err)
          : ok({}),
      err,
    ),
  );
  private readonly saveRecord = recordSaver();

  constructor() {
    leaveWhenHomeChanges('RemotesListPage', this.params);
  }

  protected selectedKeyNames(id: string): string {
    const names = this.params()?.shortcuts
      ? this.shortcuts().flatMap(({ ir }) => (ir.ir_appliance._id === id ? [ir.meta.name] : []))
      : this.keyGroups().flatMap(({ irapp, keys }) =>
          (irapp === id ? keys : []).map(({ name }) => name),
        );
    const labels = names.map((name) => {
      const { label, values } = keyText(name);
      return this.say.translate(label, values);
    });
    return labels.join(', ');
  }

  protected goToKeysList(appliance: IrAppliance) {
    // The signal itself is handed over, not its value, so that ticks made in the modal show up in
    // this page's rows.
    const selection = this.params()?.shortcuts
      ? this.createShortcutSelection(appliance, this.shortcuts)
      : customRemoteSelection(this.keyGroups, appliance._id);
    void this.modals.selectKeys(appliance, selection);
  }

  protected readonly save = exclusiveAction(async () => {
    // When a remote has been deleted, the save stops after its keys are deselected. The user sees
    // what is left and has to press save again.
    if (await this.removeDeletedRemotes()) return this.say.gone('Gone.remote');
    const { home } = this;
    // Must be read after `removeDeletedRemotes`, which replaces `keyGroups`; read earlier, it
    // would still hold the keys of deleted remotes.
    const edited = this.keyGroups();
    const original = toKeyGroups(this.customRemote());
    const edit: RecordEdit<CurrentRemote, Required<Omit<CustomRemote, 'home_id'>>> = {
      // Works from the remote that the cloud has now, not the one the page was opened with. If
      // there is none, `_id` stays empty, which makes `send` create one.
      build: ({ remote }) => {
        const { _id = '', name = '' }: Partial<CustomRemoteDetails> = remote ?? {};
        const merged = mergeKeyGroups(edited, original, toKeyGroups(remote));
        // Merging against nothing would take every original key for one that others removed: with
        // MENU in the original and MENU and UP edited, only UP would remain. So without a remote
        // the edited groups are sent whole. With one, groups whose last key was deselected are
        // dropped.
        const buttons = remote ? merged.filter(({ keys }) => keys.length) : edited;
        return { _id, name, buttons };
      },
      send: (cloud, { _id, ...fields }, ok, err) =>
        _id
          ? cloud.postEditCustomRemote({ _id, home_id: home, ...fields }, ok, err)
          : cloud.postCreateCustomRemote({ home_id: home, ...fields }, ok, err),
    };
    const saved = await answerOf(
      this.saveRecord(this.customRemote()?._id ?? home, this.current, this.current.value, edit),
    );
    // Without an answer the page stays open and `keyGroups` keeps the edits for another try.
    if (!saved) return;
    this.say.toast(saved._id ? 'RemotesListPage.edited' : 'RemotesListPage.created');
    await this.navCtrl.leave('RemotesListPage');
  });

  /** Deselects keys of remotes that were deleted meanwhile; returns whether there were any. */
  private async removeDeletedRemotes(): Promise<boolean> {
    // Waits for the reload to call back, so that `isGone` below is asked about the fresh list.
    await new Promise((done) => this.remotes.load(done));
    const selected = this.keyGroups();
    // A group without `irapp` names no remote to look up, so it stays.
    const remaining = selected.filter(
      ({ irapp }) => !irapp || !this.records.isGone('remotes', irapp),
    );
    this.keyGroups.set(remaining);
    // Filtering can only shorten the list: with three groups selected and two remaining, one was
    // deleted.
    return remaining.length < selected.length;
  }
}
