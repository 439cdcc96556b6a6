import {
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  model,
  output,
  signal,
} from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { stripCachePrefix } from '../core/utils/record-ids';
import { createOnce } from '../core/homes/create-once';
import { groupSwitches } from '../core/homes/group-switches';
import { HomeRecords } from '../core/homes/home-records';
import { GroupControl, GroupSwitch } from '../core/model/device';
import { onNotFound } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { Choice } from '../ui/prompts/pick-one';
import { DataStatusRow } from '../ui/data-status-row';
import { Select } from '../ui/select';
import { updateMembers, MemberTicks } from './update-members';
import { newestRecord } from './newest-record';

type GroupKind = GroupControl['group_type'];

const kindChoices: Choice<GroupKind>[] = [
  { label: 'GroupControlPage.toggleAction', value: 'toggle' },
  { label: 'GroupControlPage.colorAction', value: 'color' },
  { label: 'GroupControlPage.regulatorAction', value: 'regulator' },
];

/** Name, kind and members of a new group, or of one that exists. */
@Component({
  selector: 'lights-group-form',
  imports: [
    ActionButton,
    Field,
    IonCheckbox,
    IonItem,
    IonList,
    IonListHeader,
    DataStatusRow,
    Select,
    TranslatePipe,
  ],
  template: `
    <h2 class="section-heading">{{ 'GroupControlPage.addAppliances' | translate }}</h2>
    <ion-list>
      <ui-field
        autocapitalize="words"
        enterKeyHint="done"
        [label]="'GroupControlPage.name' | translate"
        [(value)]="name"
      />
      @if (name()) {
        <ui-select
          translateLabels
          [label]="'GroupControlPage.type' | translate"
          [placeholder]="'common.select' | translate"
          [choices]="kindChoices"
          [value]="kind()"
          (chosen)="kind.set($event)"
        />
      }
    </ion-list>
    @for (section of sections(); track section.id) {
      <ion-list>
        <ion-list-header>{{
          section.name ?? ('GroupControlPage.otherDevices' | translate)
        }}</ion-list-header>
        @for (app of section.apps; track app._id) {
          <ion-item>
            <ion-checkbox
              justify="start"
              labelPlacement="end"
              [checked]="isMember(app)"
              (ionChange)="setMember(app, $event.detail.checked)"
              >{{ app.name }}</ion-checkbox
            >
          </ion-item>
        }
      </ion-list>
    }
    @if (kind() && !records.devices.value()) {
      <ion-list><ui-data-status-row [data]="records.devices" /></ion-list>
    }
    @if (kind()) {
      <ui-action-button
        [label]="'common.save' | translate"
        [busy]="saving.busy() || creating.busy()"
        (click)="save()"
      />
    }
    <ui-action-button
      kind="other"
      [label]="'common.cancel' | translate"
      (click)="cancelled.emit()"
    />
  `,
  styles: `
    :host {
      display: block;
    }
    .section-heading {
      margin-top: 0;
    }
  `,
})
export class GroupForm {
  /** The group that is edited, as it was when that began. */
  readonly group = input<GroupControl>();
  readonly kind = model<GroupKind>();
  readonly saved = output();
  readonly cancelled = output();

  protected readonly kindChoices = kindChoices;
  protected readonly records = inject(HomeRecords);
  private readonly ds = inject(DataService);
  private readonly newest = newestRecord();
  private readonly say = inject(Say);

  protected readonly name = linkedSignal(() => this.group()?.name ?? '');
  private readonly offeredSwitches = computed(() =>
    groupSwitches(this.records.devices.value() ?? {}).filter(
      ({ group_type }) => group_type === this.kind(),
    ),
  );
  protected readonly sections = computed(() =>
    [...Map.groupBy(this.offeredSwitches(), ({ room }) => room?.room_id)].map(([id, apps]) => ({
      id,
      name: apps[0]?.room?.room_name,
      apps,
    })),
  );
  private readonly memberIds = computed(
    () =>
      new Set(
        this.group()?.devices.map(({ switch_appliance }) => stripCachePrefix(switch_appliance)),
      ),
  );
  /** What the user ticked or unticked for each kind of group. */
  private readonly ticksByKind = signal<Partial<Record<GroupKind, MemberTicks['changed']>>>({});
  private readonly changedTicks = computed<MemberTicks['changed']>(
    () => this.ticksByKind()[this.kind()!] ?? new Map(),
  );
  protected readonly saving = exclusiveRequest();
  protected readonly creating = createOnce<GroupControl>(
    () => undefined,
    (cloud, ok, err) => cloud.getGroupControls(this.records.home(), ok, err),
  );
  private readonly openedMs = performance.now();

  constructor() {
    this.records.refresh(['devices']);
  }

  /** An older list does not know a member that has joined the home since. */
  private isGone = (id: string) => this.records.isGone('switches', id, this.openedMs);

  protected isMember({ _id }: GroupSwitch) {
    const id = stripCachePrefix(_id);
    return this.changedTicks().get(id) ?? this.memberIds().has(id);
  }

  protected setMember = ({ _id, group_type: kind }: GroupSwitch, isMember: boolean) =>
    this.ticksByKind.update((ticks) => ({
      ...ticks,
      [kind]: new Map(ticks[kind]).set(stripCachePrefix(_id), isMember),
    }));

  protected save() {
    const [group, group_type, name] = [this.group(), this.kind()!, this.name()];
    const isSameKind = group?.group_type === group_type;
    const ticks: MemberTicks = {
      offered: this.offeredSwitches(),
      changed: this.changedTicks(),
      isKept: (id) => isSameKind && !(this.memberIds().has(id) && this.isGone(id)),
    };
    const devices = updateMembers(group?.devices ?? [], ticks);
    if (devices.length < 2) {
      return this.say.alert(
        'GroupControlPage.switchAppsrequired',
        'GroupControlPage.switchAppsrequiredDesc',
      );
    }
    const home_id = this.records.home();
    const done = () => this.saved.emit();
    if (!group) {
      const newGroup = { group_type, name, devices, home_id };
      return this.creating.send(
        newGroup,
        (ok, err) => this.ds.postCreateGroupControl(newGroup, () => ok(''), err),
        done,
      );
    }
    const changes = { group_control_id: group._id, home_id, ...(name !== group.name && { name }) };
    this.saving.send(
      (ok, err) => {
        if (isSameKind && !ticks.changed.size)
          return this.ds.postEditGroupControl(changes, ok, err);
        // Another phone may have added to it.
        return this.newest.ofGroup(group, (newest) => {
          const moved = { group_type, devices: updateMembers(newest.devices, ticks) };
          this.ds.postEditGroupControl({ ...changes, ...moved }, ok, err);
        });
      },
      done,
      onNotFound(done),
    );
  }
}
