/*
 * Lets the user choose a default set-top box, television and air conditioner, and saves the
 * choices to the user's profile. The form shows a draft of changes over the loaded defaults, and
 * its choices come from the appliances of the current home. Saving loads the appliances and then
 * the defaults again, drops choices that were deleted meanwhile, and merges the remaining changes
 * into the newest defaults. The merged record is sent whole and then becomes the loaded value.
 */
import {
  airConditionerType,
  setTopBoxType,
  televisionType,
} from '../../core/infrared/appliance-types';
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { closeCircleOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { EventsService } from '../../core/events.service';
import { homeRecords } from '../../core/homes/home-records';
import { RecordEdit, recordSaver } from '../../core/records/save-record';
import { IrAppliance } from '../../core/model/infrared';
import { exclusiveRequest } from '../../core/pages/exclusive-request';
import { formDraft } from '../../core/pages/form-draft';
import { cloudData } from '../../core/pages/cloud-data';
import { onRefreshDue } from '../../core/pages/refresh';
import { aboutProfile } from '../../core/rest/account.calls';
import { DataService } from '../../core/rest/data.service';
import { FormPage } from '../../ui/form-page';
import { pickOne } from '../../ui/prompts/pick-one';
import { nameWithRoom } from '../../ui/remote/television-power';
import { DataStatusRow } from '../../ui/data-status-row';
import { Row } from '../../ui/row';

type ApplianceKind = 'stb' | 'tv' | 'ac';
/**
 * Null means that the default was removed. A kind that is absent from a set of changes was not
 * touched, and keeps its newest value when the changes are merged.
 */
type Defaults = Partial<Record<ApplianceKind, Pick<IrAppliance, '_id' | 'name'> | null>>;

/**
 * The order of the rows on the page. `type` selects the appliances to offer, while `kind` is the
 * field's name in the profile.
 */
const kinds: { kind: ApplianceKind; type: string; label: string }[] = [
  { kind: 'stb', type: setTopBoxType, label: 'DefaultsSettingsPage.setTopBox' },
  { kind: 'tv', type: televisionType, label: 'DefaultsSettingsPage.tv' },
  { kind: 'ac', type: airConditionerType, label: 'DefaultsSettingsPage.ac' },
];

/** Selects the default appliance of each kind, for homes with several of them. */
@Component({
  selector: 'page-defaults-settings',
  imports: [
    FormPage,
    IonButton,
    IonIcon,
    IonList,
    IonListHeader,
    DataStatusRow,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-form-page
      backTo="/app/settings/ProfileSettingsPage"
      [title]="'DefaultsSettingsPage.title' | translate"
      [submitLabel]="'DefaultsSettingsPage.update' | translate"
      [canSubmit]="!!defaults.value()"
      [busy]="saving.busy()"
      (submitted)="updateProfile()"
    >
      <ion-list>
        <ion-list-header>{{ 'DefaultsSettingsPage.edit' | translate }}</ion-list-header>
        @if (defaults.value() && appliances.value()) {
          @for (row of kinds; track row.kind) {
            @let name = draft()[row.kind]?.name;
            <ui-row [label]="row.label | translate">
              <ion-button
                slot="end"
                color="light"
                size="default"
                [attr.aria-label]="
                  'DefaultsSettingsPage.choice'
                    | translate
                      : {
                          kind: row.label | translate,
                          name: name ?? ('common.select' | translate),
                        }
                "
                (click)="choose(row)"
              >
                <span [class.name]="name">{{ name ?? ('common.select' | translate) }}</span>
              </ion-button>
              @if (name) {
                <ion-button
                  slot="end"
                  fill="clear"
                  size="default"
                  [attr.aria-label]="'DefaultsSettingsPage.remove' | translate: { name }"
                  (click)="setDefault(row.kind, null)"
                >
                  <ion-icon slot="icon-only" aria-hidden="true" [icon]="closeCircleOutline" />
                </ion-button>
              }
            </ui-row>
          }
        } @else {
          <ui-data-status-row [data]="defaults.value() ? appliances : defaults" />
        }
      </ion-list>
    </ui-form-page>
  `,
  styles: `
    .name {
      max-width: min(36vw, 190px);
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
      line-height: 1.6;
    }
  `,
})
export class DefaultsSettingsPage {
  protected readonly kinds = kinds;
  protected readonly closeCircleOutline = closeCircleOutline;
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly say = inject(Say);
  private readonly pick = pickOne();
  protected readonly saving = exclusiveRequest();
  private readonly saveRecord = recordSaver();

  /**
   * The copy turns missing defaults into an empty object. That matters because the template and
   * the submit button take any object as loaded, so a user without defaults can still choose some.
   */
  protected readonly defaults = cloudData<Defaults>((ok, err) =>
    // The page itself tells of a failure.
    this.ds.background.getUser(({ default_appliances }) => ok({ ...default_appliances }), err),
  );
  protected readonly draft = formDraft(() => this.defaults.value() ?? {});
  private readonly records = homeRecords(['remotes'], 60_000);
  protected readonly appliances = this.records.remotes;
  /** The home of each appliance that was chosen here; other defaults may belong to any home. */
  private readonly homeByChosenId = new Map<string, string>();

  constructor() {
    this.defaults.load();
    onRefreshDue(() => this.defaults.load());
  }

  protected async choose({ kind, type, label }: (typeof kinds)[number]) {
    // The value is set by now, because the rows with this button are rendered only after the
    // appliances were loaded.
    const choices = this.appliances
      .value()!
      .appliances.filter((appliance) => appliance.type === type)
      .map((value) => ({ label: nameWithRoom(this.say, value), value }));
    if (!choices.length) return this.say.toast('common.noData');
    const id = this.draft()[kind]?._id;
    // Nothing is preselected if there is no default, or if it is not among these appliances, for
    // example because it belongs to another home.
    const chosen = choices.find(({ value }) => value._id === id)?.value;
    const question = { head: label, ok: 'TelevisionPower.ok', chosen };
    const picked = await this.pick(question, choices);
    // Leaving the prompt without a choice keeps the draft as it is.
    if (!picked) return;
    // Noted at the time of the choice, because the current home can be another one by the time the
    // form is saved.
    this.homeByChosenId.set(picked._id, this.records.home());
    this.setDefault(kind, picked);
  }

  /**
   * Passing null removes the default: `{ tv: null }` overrides a loaded television, whereas
   * leaving out `tv` would keep it.
   */
  protected setDefault = (kind: ApplianceKind, appliance: Defaults[ApplianceKind]) =>
    this.draft.change({ [kind]: appliance });

  protected updateProfile() {
    // One after the other: `onEnd` is called after both loads, so `build` checks the choices
    // against a fresh list of appliances.
    const load = (onEnd?: (isLoaded: boolean) => void) =>
      this.appliances.load(() => this.defaults.load(onEnd));
    // As of the tap: the form can be changed while the newest defaults are loaded.
    const changes = this.draft.changes();
    // All three are sent at once: another phone may have changed the others.
    const edit: RecordEdit<Defaults, Defaults> = {
      // With the newest defaults `{ tv: A, stb: B }` and the change `{ tv: C }`, the result is `{
      // tv: C, stb: B }`. If a choice is gone there is no record to send, and the user sees the
      // reverted form instead.
      build: (newest) =>
        this.revertDeletedChoices(changes) ? undefined : { ...newest, ...changes },
      send: (cloud, { tv, stb, ac }, ok, err) => {
        // The profile takes ids, not appliances. A kind without a default is sent as an explicit
        // null, since JSON would drop an undefined field and so not tell of the removal.
        const idOf = (appliance: Defaults[ApplianceKind]) => appliance?._id ?? null;
        const default_appliances = { tv: idOf(tv), stb: idOf(stb), ac: idOf(ac) };
        cloud.withOptions({ quiet: false }).putEditProfile({ default_appliances }, ok, err);
      },
    };
    const about = aboutProfile('default_appliances');
    this.saving.send(this.saveRecord(about, { load }, this.defaults.value, edit), (saved) => {
      // The form is based on this value, so it shows the saved defaults without loading them
      // again.
      this.defaults.value.set(saved);
      this.defaults.markChanged();
      this.draft.change({});
      this.say.toast('DefaultsSettingsPage.saved');
      this.events.publish('REFRESH_USER_DEFAULTS', true);
    });
  }

  /** Reverts choices that another phone has deleted meanwhile; returns whether there were any. */
  private revertDeletedChoices(changes: Defaults): boolean {
    // A choice is checked only while the home it came from is the current one. The loaded records
    // say nothing about appliances of other homes, so a choice from there must not be taken for
    // deleted.
    const deleted = kinds.filter(({ kind }) => {
      const id = changes[kind]?._id ?? '';
      return (
        this.homeByChosenId.get(id) === this.records.home() && this.records.isGone('remotes', id)
      );
    });
    // Falls back to the loaded default of that kind, which was renewed just before `build` runs.
    for (const { kind } of deleted) this.setDefault(kind, this.defaults.value()?.[kind]);
    // One message is enough, even if several choices are gone.
    if (deleted.length) this.say.gone('Gone.remote');
    return deleted.length > 0;
  }
}
