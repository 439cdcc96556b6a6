/*
 * Lets the user name a group, choose its kind and tick the switches of that kind, listed by room.
 * Ticks are held as changes against the stored membership and are merged into a member list only
 * on saving, in `buildMembers`. `save` then posts a new group or edits the one in `group`, and
 * both paths end by emitting `saved`. The save button appears only once a kind is set, and `save`
 * and `buildMembers` depend on that.
 */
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
import { createOnce } from '../core/records/create-once';
import { findGroupableSwitches } from '../core/homes/groupable-switches';
import { HomeRecords } from '../core/homes/home-records';
import { RecordEdit } from '../core/records/save-record';
import { GroupControl, GroupSwitch } from '../core/model/device';
import { onNotFound } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { Choice } from '../ui/prompts/pick-one';
import { DataStatusRow } from '../ui/data-status-row';
import { Select } from '../ui/select';
import { lightGroups } from './light-groups';
import { updateMembers, MemberTicks } from './update-members';

type GroupKind = GroupControl['group_type'];

/**
 * Labels are translation keys, which the select translates because of `translateLabels`.
 */
const kindChoices: Choice<GroupKind>[] = [
  { label: 'GroupControlPage.toggleAction', value: 'toggle' },
  { label: 'GroupControlPage.colorAction', value: 'color' },
  { label: 'GroupControlPage.regulatorAction', value: 'regulator' },
];

/** The form for creating or editing a group. */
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
      kind="secondary"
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
  /** The group to edit, as it was when the form was opened; undefined for a new one. */
  readonly group = input<GroupControl>();
  /**
   * Not derived from `group`: to edit an existing group, the parent has to bind its kind as well.
   * While undefined, the save button is hidden, which is what justifies the `!` assertions on
   * `kind()` below.
   */
  readonly kind = model<GroupKind>();
  readonly saved = output();
  readonly cancelled = output();

  protected readonly kindChoices = kindChoices;
  protected readonly records = inject(HomeRecords);
  private readonly ds = inject(DataService);
  private readonly groups = lightGroups();
  private readonly say = inject(Say);

  /**
   * Holds the typed text, but starts again from the stored name whenever `group` receives another
   * object. The parent should therefore not replace that object while the user is typing.
   */
  protected readonly name = linkedSignal(() => this.group()?.name ?? '');
  private readonly offeredSwitches = computed(() =>
    findGroupableSwitches(this.records.devices.value() ?? {}).filter(
      ({ group_type }) => group_type === this.kind(),
    ),
  );
  /**
   * Sections follow the order in which rooms first occur among the switches. Switches without a
   * room share the key undefined and get the template's fallback heading.
   */
  protected readonly sections = computed(() =>
    [...Map.groupBy(this.offeredSwitches(), ({ room }) => room?.room_id)].map(([id, apps]) => ({
      id,
      name: apps[0]?.room?.room_name,
      apps,
    })),
  );
  /**
   * Ids are stripped of their prefix here, in `isMember` and in `setMember`, so that they compare
   * equal. For a new group the set is empty.
   */
  private readonly memberIds = computed(
    () =>
      new Set(
        this.group()?.devices.map(({ switch_appliance }) => stripCachePrefix(switch_appliance)),
      ),
  );
  /** The user's selections, kept separately for each kind of group. */
  private readonly ticksByKind = signal<Partial<Record<GroupKind, MemberTicks['changed']>>>({});
  /**
   * Choosing another kind shows that kind's own ticks; going back brings the earlier ones up
   * again.
   */
  private readonly changedTicks = computed<MemberTicks['changed']>(
    () => this.ticksByKind()[this.kind()!] ?? new Map(),
  );
  /**
   * Used for edits, while `creating` serves new groups; the save button is busy while either is.
   */
  protected readonly saving = exclusiveRequest();
  protected readonly creating = createOnce<GroupControl>(
    () => undefined,
    (cloud, ok, err) => cloud.getGroupControls(this.records.home(), ok, err),
  );
  /**
   * Field initializers run before the constructor body, so the device list requested there counts
   * as loaded after opening.
   */
  private readonly openedMs = performance.now();
  /**
   * False for a new group once a kind is chosen, because there is no stored kind to match.
   */
  private readonly isSameKind = () => this.group()?.group_type === this.kind();

  constructor() {
    this.records.refresh(['devices']);
  }

  /** Only lists loaded since the form was opened count: older ones may lack a new device. */
  private isGone = (id: string) => this.records.isGone('switches', id, this.openedMs);

  protected isMember({ _id }: GroupSwitch) {
    const id = stripCachePrefix(_id);
    // An explicit untick is stored as false and must win over the membership, hence `??` and not
    // `||`: for a member that was unticked, `get` returns false and the box stays empty.
    return this.changedTicks().get(id) ?? this.memberIds().has(id);
  }

  /**
   * Builds a new object and a new Map, because a signal notifies its readers only when the
   * reference changes. The first tick of a kind starts from an empty Map.
   */
  protected setMember = ({ _id, group_type: kind }: GroupSwitch, isMember: boolean) =>
    this.ticksByKind.update((ticks) => ({
      ...ticks,
      [kind]: new Map(ticks[kind]).set(stripCachePrefix(_id), isMember),
    }));

  protected save() {
    const group = this.group();
    const name = this.name();
    const home_id = this.records.home();
    const close = () => this.saved.emit();
    if (!group) {
      // A new group has no members to keep, so only ticked switches count. With too few, the user
      // has already been told and the form stays open with its input.
      const members = this.buildMembers([]);
      if (!members) return;
      const newGroup = { ...members, name, home_id };
      return this.creating.send(
        newGroup,
        (ok, err) => this.ds.postCreateGroupControl(newGroup, () => ok(''), err),
        close,
      );
    }
    const { _id: group_control_id } = group;
    // `build` works on the devices it is handed, not on those of the opened `group`. It reads kind
    // and ticks when it is called, whereas name and home were read when the user pressed save.
    const edit: RecordEdit<GroupControl, Partial<GroupControl>> = {
      build: ({ devices }) => {
        const members = this.buildMembers(devices);
        // Members are left out if neither kind nor ticks changed: renaming "Hall" to "Stairs"
        // sends only { name: 'Stairs' }. The minimum number of members is checked even then, since
        // `buildMembers` runs first.
        const hasNewMembers = !this.isSameKind() || this.changedTicks().size > 0;
        return members && { ...(hasNewMembers && members), ...(name !== group.name && { name }) };
      },
      send: (cloud, changes, ok, err) =>
        cloud.postEditGroupControl({ group_control_id, home_id, ...changes }, ok, err),
    };
    this.saving.send(this.groups.save(group_control_id, edit), close, (failure) => {
      // A group that no longer exists cannot be edited, so the user is told and the form closes as
      // after a save. Other failures go to `onNotFound`, which receives the same `close`.
      if (this.groups.isGone(group_control_id)) {
        this.say.gone('Gone.group');
        close();
      } else onNotFound(close)(failure);
    });
  }

  /** Applies the user's selections; undefined, after telling the user, when too few members remain. */
  private buildMembers(members: GroupControl['devices']) {
    const group_type = this.kind()!;
    const devices = updateMembers(members, {
      offered: this.offeredSwitches(),
      changed: this.changedTicks(),
      // After a change of kind this is false for every id, as the old members are of another kind.
      // Otherwise it is false only for members known at opening whose switch has since gone; ids
      // added to the group meanwhile stay.
      isKept: (id) => this.isSameKind() && !(this.memberIds().has(id) && this.isGone(id)),
    });
    // A group needs two members: one remaining switch leads to the alert and undefined, which
    // makes both callers send no members.
    if (devices.length >= 2) return { group_type, devices };
    this.say.alert(
      'GroupControlPage.switchAppsrequired',
      'GroupControlPage.switchAppsrequiredDesc',
    );
    return undefined;
  }
}
