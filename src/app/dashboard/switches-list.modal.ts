import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { confirmThen } from '../core/dialogs/confirm-then';
import { getSwitchesListFromRoomFormat } from '../core/help/devices';
import { ownId } from '../core/help/own-id';
import { SwitchAppliance, UserDevice } from '../core/model/device';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ModalHeader } from '../ui/modal-header';
import { Row } from '../ui/row';
import { shortcutBoxes } from './shortcut-boxes';
import { SharedShortcuts, SwitchShortcut } from './user-shortcut';

type Group = ReturnType<typeof getSwitchesListFromRoomFormat>[0];

/** Chooses the switches that the dashboard offers, or those of a device that can be operated at all. */
@Component({
  selector: 'page-switches-list',
  imports: [
    IonButton,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    ModalHeader,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'SwitchesListPage.title' | translate" />
    <ion-content class="narrow">
      @if (mode() === 'switch_edit') {
        <ion-list>
          <ion-list-header>{{ 'SwitchesListPage.hideShow' | translate }}</ion-list-header>
          @for (record of switches(); track record._id) {
            @let hidden = isHidden(record);
            <ion-item>
              {{ record.name }}
              <ion-button slot="end" color="light" (click)="hideSwitch(record, hidden)">
                {{ (hidden ? 'SwitchesListPage.show' : 'SwitchesListPage.hide') | translate }}
              </ion-button>
            </ion-item>
          }
        </ion-list>
      } @else {
        <p class="quiet">{{ 'SwitchesListPage.select' | translate }}</p>
        @for (group of groups(); track group.room_id) {
          <ion-list>
            <ion-list-header>
              {{ group.room_name || ('SwitchesListPage.otherSwitch' | translate) }}
            </ion-list-header>
            @for (device of group.devices; track device._id) {
              @for (record of device.switch_appliances; track record._id) {
                <ion-item>
                  <ion-checkbox
                    [checked]="boxes.isShortcut(record._id)"
                    [disabled]="boxes.busy().has(record._id)"
                    (ionChange)="boxes.change($event, rowOf(group, device, record))"
                  >
                    {{ record.name }}
                    <small>{{ device.device_name }}</small>
                  </ion-checkbox>
                </ion-item>
              }
            }
          </ion-list>
        }
        @if (failed()) {
          <ion-list>
            <ui-row opens="action" [label]="'common.notLoaded' | translate" (click)="load()" />
          </ion-list>
        }
      }
    </ion-content>
  `,
  styles: `
    small {
      display: block;
      font: var(--type-small);
      color: var(--text-quiet);
    }
  `,
})
export class SwitchesListPage implements OnInit {
  readonly mode = input<'switch_edit'>();
  readonly shortcuts = input<SharedShortcuts>(signal(undefined));
  /** The switches of the mode "switch_edit". */
  readonly switch_shortcuts = input<SwitchAppliance[]>([]);

  protected readonly groups = signal<Group[]>([]);
  protected readonly failed = signal(false);
  protected readonly boxes = shortcutBoxes(
    this.shortcuts,
    'switches',
    ({ switch_appliance }) => switch_appliance._id,
  );
  /** Counts the records that were changed in place. */
  private readonly edits = signal(0);
  protected readonly switches = computed(() => {
    this.edits();
    return [...this.switch_shortcuts()];
  });

  private readonly ds = inject(DataService);
  private readonly home = inject(LocalService).getCurrentHome() ?? '';
  private readonly confirmThen = confirmThen();

  ngOnInit() {
    if (!this.mode()) this.load();
  }

  protected load() {
    this.failed.set(false);
    this.ds.getSwitches(
      this.home,
      'room,swappliance',
      (list) => this.groups.set(getSwitchesListFromRoomFormat(list)),
      () => this.failed.set(true),
    );
  }

  protected rowOf(group: Group, device: UserDevice, record: SwitchAppliance) {
    const { _id, name, switch_no, switch_type, is_configured } = record;
    return {
      id: _id,
      body: (home: string) => ({ type: 'switch' as const, home, switch_appliance: _id }),
      record: (made: { _id: string; home: string }): SwitchShortcut => ({
        ...made,
        type: 'switch',
        switch_appliance: {
          _id,
          switch_no,
          switch_type,
          ...(name !== undefined && { name }),
          ...(is_configured !== undefined && { is_configured }),
          room_id: { _id: group.room_id, name: group.room_name ?? '' },
          UDid: { _id: device._id, wd_id: device.wd_id },
        },
      }),
    };
  }

  protected isHidden = ({ show_in_app = true }: SwitchAppliance) => !show_in_app;

  protected hideSwitch(record: SwitchAppliance, show_in_app: boolean) {
    const question = show_in_app
      ? {
          head: 'SwitchesListPage.showSwitch',
          text: 'SwitchesListPage.showText',
          ok: 'SwitchesListPage.show',
        }
      : {
          head: 'SwitchesListPage.hideSwitch',
          text: 'SwitchesListPage.hideText',
          ok: 'SwitchesListPage.hide',
        };
    void this.confirmThen(
      question,
      (ok, err) => this.ds.postEditSwitch({ id: ownId(record._id), show_in_app }, ok, err),
      () => {
        record.show_in_app = show_in_app;
        this.edits.update((edits) => edits + 1);
      },
    );
  }
}
