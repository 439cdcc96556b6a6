import { Component, computed, inject, input, linkedSignal, model, output } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { ownId } from '../core/help/own-id';
import { toggled } from '../core/help/values';
import { GroupControl, GroupSwitch } from '../core/model/device';
import { Err, Ok } from '../core/model/http-error';
import { oneRequest } from '../core/pages/attempts';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { Choice } from '../ui/ask/pick-one';
import { Select } from '../ui/select';

type Kind = GroupControl['group_type'];

const kinds: Choice<Kind>[] = [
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
    Select,
    TranslatePipe,
  ],
  template: `
    <h2 class="section-heading">{{ 'GroupControlPage.addAppliances' | translate }}</h2>
    <ion-list>
      <ui-field
        capitals="words"
        enter="done"
        [label]="'GroupControlPage.name' | translate"
        [(value)]="name"
      />
      @if (name()) {
        <ui-select
          translated
          [label]="'GroupControlPage.type' | translate"
          [placeholder]="'common.select' | translate"
          [choices]="kinds"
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
        @for (app of section.apps; track app) {
          <ion-item>
            <ion-checkbox
              justify="start"
              labelPlacement="end"
              [checked]="ticked().has(app)"
              (ionChange)="tick(app, $event.detail.checked)"
              >{{ app.name }}</ion-checkbox
            >
          </ion-item>
        }
      </ion-list>
    }
    @if (kind()) {
      <ui-action-button
        [label]="'common.save' | translate"
        [busy]="saving.busy()"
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
  /** The group that is edited; it changes only with the cloud's next list. */
  readonly group = input<GroupControl>();
  readonly apps = input<readonly GroupSwitch[]>([]);
  readonly kind = model<Kind>();
  readonly saved = output();
  readonly cancelled = output();

  protected readonly kinds = kinds;
  protected readonly name = linkedSignal(() => this.group()?.name ?? '');
  protected readonly ticked = linkedSignal<ReadonlySet<GroupSwitch>>(() => {
    const members = this.group()?.devices ?? [];
    const isMember = ({ _id, ud_id }: GroupSwitch) =>
      members.some(
        (member) => member.ud_id === ud_id && ownId(member.switch_appliance) === ownId(_id),
      );
    return new Set(this.apps().filter(isMember));
  });
  private readonly offered = computed(() =>
    this.apps().filter(({ _id, group_type }) => _id && group_type === this.kind()),
  );
  protected readonly sections = computed(() =>
    [...Map.groupBy(this.offered(), ({ room }) => room?.room_id)].map(([id, apps]) => ({
      id,
      name: apps[0]?.room?.room_name,
      apps,
    })),
  );
  protected readonly saving = oneRequest();
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly home = inject(LocalService).getCurrentHome() ?? '';

  protected tick = (app: GroupSwitch, on: boolean) =>
    this.ticked.update((ticked) => toggled(ticked, app, on));

  protected save() {
    const [group, group_type] = [this.group(), this.kind()!];
    const devices = this.offered()
      .filter((app) => this.ticked().has(app))
      .map(({ ud_id, _id }) => ({ ud_id, switch_appliance: ownId(_id) }));
    if (devices.length < 2) {
      return this.say.alert(
        'GroupControlPage.switchAppsrequired',
        'GroupControlPage.switchAppsrequiredDesc',
      );
    }
    const record = { group_type, name: this.name(), devices, home_id: this.home };
    const send = (ok: Ok<unknown>, err: Err) =>
      group
        ? this.ds.postEditGroupControl({ group_control_id: group._id, ...record }, ok, err)
        : this.ds.postCreateGroupControl(record, ok, err);
    this.saving.send(send, () => this.saved.emit());
  }
}
