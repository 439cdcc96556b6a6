import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { homeRecords } from '../../core/homes/home-records';
import { leaveWhenHomeChanges } from '../../core/homes/leave-when-home-changes';
import { keyText } from '../../core/infrared/key-text';
import { IrAppliance, KeyGroup, RemoteShortcut } from '../../core/model/infrared';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { NavService } from '../../core/pages/nav.service';
import { pageParams } from '../../core/pages/page-params';
import { answerOf, successOf } from '../../core/requests';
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
          /** Composes the home's custom remote, or changes the one that there is. */
          shortcuts?: false;
          customRemote?: CustomRemoteDetails;
        }
      | {
          /** Chooses the remote shortcuts of the dashboard, in its own list. */
          shortcuts: true;
          remote_shortcuts: RemoteShortcut[];
        };
  }
}

/** Picks keys of the home's remotes: for the custom remote, or for the dashboard. */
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
  private readonly ds = inject(DataService);
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly createShortcutSelection = shortcutSelectionFactory();

  private readonly distinctParams = computed(() => this.params());
  private readonly customRemote = computed(() => {
    const visit = this.distinctParams();
    return visit?.shortcuts ? undefined : visit?.customRemote;
  });
  /** What is being composed; the record that the page was opened with stays as it is. */
  private readonly keyGroups = linkedSignal<KeyGroup[]>(() => toKeyGroups(this.customRemote()));
  private readonly shortcuts = linkedSignal<RemoteShortcut[]>(
    () => {
      const visit = this.distinctParams();
      return visit?.shortcuts ? visit.remote_shortcuts : [];
    },
    { equal: () => false },
  );

  constructor() {
    leaveWhenHomeChanges('RemotesListPage', this.params);
  }

  /** The names of the keys that were picked of an appliance. */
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
    const selection = this.params()?.shortcuts
      ? this.createShortcutSelection(appliance, this.shortcuts)
      : customRemoteSelection(this.keyGroups, appliance._id);
    void this.modals.selectKeys(appliance, selection);
  }

  /** A home has one custom remote: another phone may have composed it meanwhile, or a lost answer. */
  protected readonly save = exclusiveAction(async () => {
    const { ds, home } = this;
    if (await this.removeDeletedRemotes()) return this.say.gone('Gone.remote');
    const [edited, original] = [this.keyGroups(), toKeyGroups(this.customRemote())];
    const current = await this.loadCurrentRemote();
    if (current === undefined) return;
    const { _id = '', name = '' } = current ?? {};
    const buttons = current
      ? mergeKeyGroups(edited, original, toKeyGroups(current)).filter(({ keys }) => keys.length)
      : edited;
    const saved = await successOf((ok, err) =>
      current
        ? ds.postEditCustomRemote({ _id, home_id: home, name, buttons }, ok, err)
        : ds.postCreateCustomRemote({ home_id: home, name: '', buttons }, ok, err),
    );
    if (!saved) return;
    this.say.toast(current ? 'RemotesListPage.edited' : 'RemotesListPage.created');
    await this.navCtrl.leave('RemotesListPage');
  });

  /** Keys of a remote that another phone has deleted would be stored for nothing; answers whether there were any. */
  private async removeDeletedRemotes(): Promise<boolean> {
    await new Promise<void>((done) => this.remotes.load(done));
    const selected = this.keyGroups();
    const remaining = selected.filter(
      ({ irapp }) => !irapp || !this.records.isGone('remotes', irapp),
    );
    this.keyGroups.set(remaining);
    return remaining.length < selected.length;
  }

  /** The home's custom remote as it is now; null when there is none, undefined when it cannot be read. */
  private async loadCurrentRemote(): Promise<CustomRemoteDetails | null | undefined> {
    const { ds, home } = this;
    const all = await answerOf<{ _id: string }[]>((ok, err) => ds.getCustomRemote(home, ok, err));
    const [first] = all ?? [];
    if (!first) return all && null;
    return answerOf<CustomRemoteDetails>((ok, err) =>
      ds.getCustomRemoteinDetail(home, first._id, ok, err, false),
    );
  }
}
