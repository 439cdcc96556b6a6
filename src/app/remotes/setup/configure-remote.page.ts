/*
 * Selects the brand and codeset of an appliance and saves them, either to an existing record or
 * together with the fields of a new one. The brand is returned by a modal, whereas
 * `SetUpRemotePage` writes the codeset into the array that it is given, so both pages must hold
 * the same array. Saving edits or creates the record, and both ways end in the same closing steps:
 * adopt the tested codeset, fetch channel numbers, download the codeset and leave. `savedId` links
 * them: once it is set, another save is an edit.
 */
import { Component, computed, inject, linkedSignal, untracked } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { createOnce } from '../../core/records/create-once';
import { homeRecords } from '../../core/homes/home-records';
import { leaveWhenRecordGone, shownRecord } from '../../core/homes/shown-record';
import { setTopBoxType } from '../../core/infrared/appliance-types';
import { IrSender } from '../../core/infrared/ir-sender';
import { onNotFound } from '../../core/model/http-error';
import { IrAppliance } from '../../core/model/infrared';
import { exclusiveRequest } from '../../core/pages/exclusive-request';
import { NavService } from '../../core/pages/nav.service';
import { onPageEnter } from '../../core/pages/on-page-enter';
import { pageParams } from '../../core/pages/page-params';
import { successOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { SchedulesModals } from '../../schedules/schedules.modals';
import { FormPage } from '../../ui/form-page';
import { Row } from '../../ui/row';
import { Brand } from './brand';
import { RemovableChip } from './removable-chip';
import { saveRemote } from '../save-remote';
import { CodesetChoice, guideOnly, noCodesets, notChosen } from './codeset-choice';
import { RemotesModals } from '../remotes.modals';

/** An appliance that has not been created yet. */
export interface NewAppliance {
  name: string;
  type: string;
  home_id: string;
  room_id: string;
  /** The blaster's device id, and the id of its record. */
  device: string;
  ud: string;
}

declare module '../../core/pages/page-params-types' {
  interface PageParams {
    /**
     * One of `id` and `newAppliance` has to be given: without a new appliance, the type and
     * blaster are read from the existing record.
     */
    ConfigureRemotePage: {
      /** The id of an existing appliance to configure, or else a new one. */
      id?: string;
      newAppliance?: NewAppliance;
      /** Keeps the setup in the tab of remotes. */
      remotes_tab?: boolean;
    };
  }
}

/** Selects an appliance's brand and codeset. */
@Component({
  selector: 'page-configure-remote',
  imports: [RemovableChip, FormPage, IonList, IonListHeader, Row, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'ConfigureRemotePage.title' | translate"
      [submitLabel]="'common.save' | translate"
      [canSubmit]="!!brand() && hasCodeset() && codeset()[0] !== noCodesets"
      [busy]="isSaving()"
      (submitted)="save()"
    >
      <ion-list>
        <ion-list-header>{{ 'ConfigureRemotePage.configure' | translate }}</ion-list-header>
        @if (brand(); as brand) {
          <ui-row [label]="'ConfigureRemotePage.brand' | translate">
            <remotes-removable-chip slot="end" [name]="brand.name" (remove)="deleteBrand()" />
          </ui-row>
        } @else {
          <ui-row
            opens="action"
            [label]="'ConfigureRemotePage.brand' | translate"
            [value]="'common.select' | translate"
            (click)="goToBrandsPage()"
          />
        }
        @if (hasCodeset()) {
          <ui-row [label]="'ConfigureRemotePage.remote' | translate">
            <remotes-removable-chip slot="end" [name]="codesetLabel()" (remove)="deleteCode()" />
          </ui-row>
        } @else {
          <ui-row
            opens="action"
            [label]="'ConfigureRemotePage.remote' | translate"
            [value]="'common.select' | translate"
            [disabled]="!brand()"
            (click)="goToSetUpRemote()"
          />
        }
      </ion-list>
    </ui-form-page>
  `,
})
export class ConfigureRemotePage {
  private readonly params = pageParams('ConfigureRemotePage');
  /** Unlike `params`, does not notify when the page is entered again with the same ones. */
  private readonly distinctParams = computed(() => this.params());
  private readonly records = homeRecords(['devices', 'remotes'], 60_000);
  private readonly appliance = shownRecord(
    'ConfigureRemotePage',
    'remotes',
    () => this.distinctParams()?.id,
  );
  protected readonly noCodesets = noCodesets;
  /**
   * Starts with the saved brand and is then overwritten by the user's choice. It starts over when
   * other parameters arrive, but not when the record itself changes; otherwise a refresh of the
   * records would discard a choice that is not saved yet. A new appliance has no brand, which
   * makes the template offer the selection row.
   */
  protected readonly brand = linkedSignal<Brand | undefined>(() => {
    const { brand: name, stb_provider_id: id } = this.applianceWhenOpened() ?? {};
    return name ? { name, ...(id && { id }) } : undefined;
  });
  /** `SetUpRemotePage` writes its result into this array. */
  protected readonly codeset = linkedSignal<CodesetChoice>(
    () => {
      // An existing appliance without codeset yields null, which counts as a choice, while a new
      // one starts as `notChosen`. The `equal` option below makes each write notify: after a
      // change in place the array is still the same object, which the default comparison would
      // take for no change.
      const appliance = this.applianceWhenOpened();
      return [appliance ? (appliance.remote_codeset ?? null) : notChosen];
    },
    { equal: () => false },
  );
  /**
   * Null and `noCodesets` count as chosen here, so that their chip can be shown and removed. The
   * save button rules out `noCodesets` separately.
   */
  protected readonly hasCodeset = computed(() => this.codeset()[0] !== notChosen);
  /**
   * Prefers the position in the list of tried codesets: position 3 gives '3'. Without a position,
   * the id 'abcdefgh' is shortened to 'abcde', and null is shown as `noCodesets`.
   */
  protected readonly codesetLabel = computed(() => {
    const [id, , position] = this.codeset();
    return position ? String(position) : id?.slice(0, 5) || noCodesets;
  });
  private readonly saving = exclusiveRequest();
  private readonly creation = createOnce<IrAppliance>(
    () => this.records.remotes.value()?.appliances,
    (cloud, ok, err) =>
      cloud.getIrAppliances(this.records.home(), ({ appliances }) => ok(appliances), err),
  );
  /**
   * Editing and creating run through separate request guards, so the form is busy while either of
   * them is.
   */
  protected readonly isSaving = computed(() => this.saving.busy() || this.creation.busy());
  /** Set once the appliance is saved: after a later failure it must not be created again. */
  private readonly savedId = linkedSignal(() => this.distinctParams()?.id);
  private readonly ds = inject(DataService);
  private readonly irSender = inject(IrSender);
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);
  private readonly schedules = inject(SchedulesModals);

  constructor() {
    // If the blaster is deleted, the previous page asks for another one.
    leaveWhenRecordGone(
      'ConfigureRemotePage',
      () => 'devices',
      () => this.distinctParams()?.newAppliance?.ud,
    );
    // Notifies about changes that `SetUpRemotePage` has made in place.
    onPageEnter(() => this.codeset.update((choice) => choice));
  }

  /**
   * The row that leads here is shown only while no brand is set, so closing the modal without a
   * choice loses nothing. A chosen brand leads straight on to the codeset.
   */
  protected async goToBrandsPage() {
    this.brand.set(await this.modals.chooseBrand(this.target().type));
    if (this.brand()) this.goToSetUpRemote();
  }

  /**
   * Needs a brand: `goToBrandsPage` checks for one first, and the codeset row is disabled without
   * it.
   */
  protected goToSetUpRemote() {
    const page = this.params()?.remotes_tab ? 'SetUpRemotePage_X' : 'SetUpRemotePage';
    const { type, device, ud } = this.target();
    const brand = this.brand()!;
    // The array itself is passed on and not a copy, as a copy would keep the result from reaching
    // this page.
    void this.navCtrl.push(page, { brand, type, device, ud, codeset: this.codeset() });
  }

  /**
   * A codeset is chosen for a brand, so it cannot outlive the brand's removal.
   */
  protected deleteBrand() {
    this.brand.set(undefined);
    this.deleteCode();
  }

  /**
   * Sets a new array instead of changing the old one, so a later write to an array passed on
   * earlier no longer affects this page.
   */
  protected deleteCode = () => this.codeset.set([notChosen]);

  /**
   * Saves an edit if the appliance has an id and creates it otherwise. The form can be submitted
   * only with a brand and a usable codeset, which is why the brand is taken as present.
   */
  protected save() {
    const [codeset, , testedPosition] = this.codeset();
    const brand = this.brand()!;
    const provider_id = this.target().type === setTopBoxType ? (brand.id ?? null) : null;
    // `guideOnly` is a marker and not the id of a codeset, so the record gets null instead.
    const remote = { brand: brand.name, remote_codeset: codeset === guideOnly ? null : codeset };
    const id = this.savedId();
    // Runs after either way of saving. It reads `savedId` again because a creation sets it only
    // after `save` took its own copy. If the download fails, the page stays open, and saving again
    // then edits the appliance that now exists.
    const finish = async () => {
      const savedId = this.savedId();
      // Only a choice with a position is adopted as a tested codeset, and it needs the id that the
      // saved appliance has by now.
      if (savedId && testedPosition) this.irSender.adoptTest(savedId);
      if (provider_id) this.fetchChannels(provider_id);
      if (await this.downloadRemote(codeset)) await this.leave();
    };
    // If the cloud no longer finds the record, the local ones are out of date and both kinds are
    // loaded again.
    const onGone = onNotFound(() => this.records.refresh(['devices', 'remotes']));
    if (id) {
      const onSaved = async () => {
        // The local record is changed before the closing steps, so that it already holds the new
        // codeset when the page is left. The provider's id is called `stb_provider_id` in the
        // record but `provider_id` in the request.
        this.records.change('remotes', id, { ...remote, stb_provider_id: provider_id });
        // Taken after the change, so that the schedules are updated from the new brand and
        // codeset.
        const edited = this.records.find('remotes', id);
        await finish();
        // Runs even if the download in `finish` failed, because the edit itself is saved by then.
        // This page does not change the blaster, hence false.
        void this.schedules.updateForRemote(edited, { hasNewBlaster: false });
      };
      const body = { id, ...remote, provider_id };
      return this.saving.send(saveRemote(this.records, body), onSaved, onGone);
    }
    // The request and the record name the room differently: the body has `room`, while the
    // description given to `creation` uses the record's `room_id`.
    const body = { ...this.newApplianceFields(), ...remote, provider_id };
    const { name, type, room: room_id, paired_ud } = body;
    this.creation.send(
      { name, type, room_id, paired_ud, ...remote },
      (ok, err) => this.ds.postCreateIrApp(body, (answer) => ok(answer?._id ?? ''), err),
      (createdId) => {
        // Without an id in the answer `savedId` stays as it is, and `finish` then skips adopting
        // the test.
        if (createdId) this.savedId.set(createdId);
        return finish();
      },
      onGone,
    );
  }

  /** The existing appliance as it was when the page was opened. */
  private applianceWhenOpened() {
    // Read for its dependency alone: new parameters must reset the brand and codeset, although the
    // record below is read untracked.
    this.distinctParams();
    return untracked(() => this.appliance());
  }

  /** The appliance's type, and its blaster's device id and record id. */
  private target() {
    // For an existing appliance its record must be loaded already. If it has no paired blaster,
    // both ids are empty strings.
    const { newAppliance } = this.params()!;
    if (newAppliance) return newAppliance;
    const { type, paired_ud } = this.appliance()!;
    return { type, device: paired_ud?.wd_id ?? '', ud: paired_ud?._id ?? '' };
  }

  /**
   * Renames the fields for the request: `home_id` becomes `home`, `room_id` becomes `room` and
   * `ud` becomes `paired_ud`. Call it only for a new appliance; `save` gets here only without an
   * id.
   */
  private newApplianceFields() {
    const {
      name,
      type,
      home_id: home,
      room_id: room,
      ud: paired_ud,
    } = this.params()!.newAppliance!;
    return { name, type, home, room, paired_ud };
  }

  /** Caches the codeset for offline use. Failures are reported to the user. */
  private downloadRemote = (codeset: string | null) =>
    successOf((ok, err) => this.ds.getFullCodeSets(codeset, ok, err));

  /** Failures are ignored: the TV guide loads missing channel numbers itself. */
  private fetchChannels(provider: string) {
    const logFailure = (failure: unknown) => console.info('No channel numbers', failure);
    this.ds.getProviderMap(provider, () => undefined, logFailure, false);
  }

  /**
   * A new appliance was set up by way of `CreateIrAppPage`, which is finished too, so the page to
   * return to is named: the one that opened the setup. An existing appliance needs to leave just
   * this page.
   */
  private leave() {
    const { newAppliance, remotes_tab } = this.params()!;
    if (!newAppliance) return this.navCtrl.leave('ConfigureRemotePage');
    const opener = remotes_tab ? 'RemotePage' : 'DisplayIrAppsPage';
    return this.navCtrl.leaveTo(opener, 'ConfigureRemotePage');
  }
}
