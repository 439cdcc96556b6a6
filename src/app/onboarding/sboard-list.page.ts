import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { addCircle, chevronForward, videocamOutline, wifi } from 'ionicons/icons';
import { deviceName } from '../core/help/devices';
import { Camera } from '../core/model/camera';
import { RoomsDeviceList, UserDevice } from '../core/model/device';
import { NavService } from '../core/pages/nav.service';
import { onEntry } from '../core/pages/on-entry';
import { reading } from '../core/pages/reading';
import { onReturn } from '../core/pages/when-online';
import { whileAlive, whileShown } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { MetaService } from '../core/rest/meta.service';
import { CACHE_DICT, CacheStoreService } from '../core/storage/cache-store.service';
import { LocalService } from '../core/storage/local.service';
import { DeviceSettingsModals } from '../device-settings/device-settings.modals';
import { AddButton } from '../ui/add-button';
import { PageHeader } from '../ui/page-header';
import { ReadingRow } from '../ui/reading-row';
import { Row } from '../ui/row';
import { DeviceSection, roomsOfNew, sectionsOf } from './device-sections';
import { OnboardingModals } from './onboarding.modals';

interface DeviceListVisit {
  home?: { _id: string | undefined; wifi_details?: unknown[] };
  homeName?: string | undefined;
  for?: string;
  /** The room whose devices are shown at once. */
  room_id?: string | undefined;
}

declare module '../core/pages/page-records' {
  interface PageRecords {
    SboardListPage: DeviceListVisit | undefined;
  }
}

interface Shown {
  sections: DeviceSection[];
  visit: DeviceListVisit | undefined;
}

/** The devices of the home in use, by room, and the way to add one. */
@Component({
  selector: 'page-sboard-list',
  imports: [AddButton, IonContent, IonIcon, IonList, PageHeader, ReadingRow, Row, TranslatePipe],
  template: `
    <ui-page-header [title]="'SboardListPage.title' | translate" backTo="/app/settings" />
    <ion-content>
      @if (!list.value()) {
        <ion-list><ui-reading-row [of]="list" /></ion-list>
      } @else if (isEmpty()) {
        <section class="empty">
          <img src="assets/img/box.svg" width="138" height="98" alt="" />
          <h2>{{ 'SboardListPage.noDevices' | translate }}</h2>
          <p class="quiet">
            {{ 'SboardListPage.to' | translate }} <b>{{ 'common.add' | translate }}</b>
            {{ 'SboardListPage.aNewDevice' | translate }}
          </p>
          <ol class="quiet">
            <li>
              {{ 'SboardListPage.tapOn' | translate }}
              <ion-icon aria-hidden="true" [icon]="icons.addCircle" />
              {{ 'SboardListPage.button' | translate }}
            </li>
            <li>{{ 'SboardListPage.scan' | translate }}</li>
          </ol>
        </section>
      } @else {
        <p class="group-heading">{{ 'SboardListPage.all' | translate }} {{ visit()?.homeName }}</p>
      }
      @for (section of sections(); track section.room_id) {
        @let isOpen = opened().has(section.room_id);
        <h2>
          <button type="button" [attr.aria-expanded]="isOpen" (click)="toggleSection(section)">
            <ion-icon aria-hidden="true" [icon]="icons.chevronForward" />
            {{ section.room_name || ('SboardListPage.other' | translate) }}
          </button>
        </h2>
        @if (isOpen) {
          <ion-list>
            @for (device of section.devices; track device._id) {
              <ui-row
                opens="page"
                [style.--bar]="colourOf(device, section)"
                [label]="nameOf(device)"
                [description]="section.room_name"
                (click)="goToSwitchBoardDetails(device, section)"
              />
            }
            @for (camera of section.cameras; track camera._id) {
              <ui-row
                opens="page"
                [icon]="icons.videocamOutline"
                [label]="camera.name"
                [description]="section.room_name"
                (click)="goToCamera(camera)"
              />
            }
          </ion-list>
        }
      }
      <div slot="fixed">
        @if (!demoFlag) {
          <ui-add-button
            [label]="'SboardListPage.addDevice' | translate"
            (click)="addSwitchBoard()"
          />
        }
        <ui-add-button
          kind="other"
          [icon]="icons.wifi"
          [label]="'SboardListPage.wifi' | translate"
          (click)="changeWifiConfig()"
        />
      </div>
    </ion-content>
  `,
  styleUrl: './sboard-list.scss',
})
export class SboardListPage {
  protected readonly icons = { addCircle, chevronForward, videocamOutline, wifi };
  private readonly cache = inject(CacheStoreService);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);
  private readonly onboarding = inject(OnboardingModals);
  private readonly settings = inject(DeviceSettingsModals);
  protected readonly demoFlag = this.local.isDemoUser();
  private readonly meta = inject(MetaService);

  protected readonly visit = signal<DeviceListVisit | undefined>(undefined);
  protected readonly list = reading<RoomsDeviceList>((ok, err) => {
    const home = this.local.getCurrentHome() ?? '';
    const take = (answer: RoomsDeviceList) => {
      ok(answer);
      this.cache
        .setCacheData(CACHE_DICT.DEVICES_LIST, { ['devices_' + home]: answer })
        .catch((error: unknown) => console.error('The list of devices was not cached', error));
      this.ds.getCameras(
        home,
        this.local.getUser()._id,
        (cameras) => home === this.local.getCurrentHome() && this.cameras.set(cameras),
        () => undefined,
      );
    };
    this.ds.getSboards(home, take, err, false, 'room,swappliance,wubodevice,deviceType');
  });
  /** On the first day they come with the list, not before. */
  private readonly colours = computed(() => this.list.value() && this.meta.displayColors());
  private readonly cameras = signal<Camera[]>([]);
  protected readonly sections = computed(() => {
    const list = this.list.value();
    return list ? sectionsOf(list, this.cameras()) : [];
  });
  /** Ids of rooms. What the user opened and closed outlives the next list; what is new there is seen. */
  protected readonly opened = linkedSignal<Shown, ReadonlySet<string | undefined>>({
    source: () => ({ sections: this.sections(), visit: this.visit() }),
    computation: ({ sections, visit }, before) => {
      if (before?.source.sections.length && before.source.visit === visit)
        return new Set([...before.value, ...roomsOfNew(sections, before.source.sections)]);
      // Whoever comes without a record did not ask for what has no room.
      const wanted = visit ? visit.room_id : '';
      const open = sections.filter(({ room_id }, at) => room_id === wanted || (!wanted && !at));
      return new Set(open.map(({ room_id }) => room_id));
    },
  });

  constructor() {
    onEntry(() => {
      const visit = this.navCtrl.take('SboardListPage');
      if (visit) this.visit.set(visit);
      this.list.load();
    });
    whileAlive('__entered_home', () => {
      this.list.value.set(undefined);
      this.cameras.set([]);
      this.visit.set(undefined);
      this.list.load();
    });
    onReturn(() => this.list.load());
    // A device may need longer to get into the home than the user stays in its setup.
    whileShown('REFRESH_DEVICES', () => this.list.load());
    void this.getDevicesFromCache();
  }

  protected isEmpty() {
    const { rooms, other_devices } = this.list.value() ?? {};
    return rooms?.length === 0 && other_devices?.length === 0;
  }

  protected readonly nameOf = deviceName;

  protected colourOf({ display_color }: UserDevice, { room_name }: DeviceSection) {
    const colours = this.colours();
    return colours && room_name ? (colours[display_color ?? -1] ?? '#000') : undefined;
  }

  protected toggleSection({ room_id }: DeviceSection) {
    const opened = new Set(this.opened());
    if (!opened.delete(room_id)) opened.add(room_id);
    this.opened.set(opened);
  }

  protected goToSwitchBoardDetails(switchboard: UserDevice, { room_name, room_id }: DeviceSection) {
    const { home, homeName } = this.visit() ?? {};
    void this.navCtrl.push('SwitchBoardDisplayPage', {
      switchboard,
      homeName,
      homeId: home?._id ?? this.local.getCurrentHome(),
      roomName: room_name,
      room_id,
    });
  }

  protected goToCamera = (cam: Camera) => this.navCtrl.push('CameraDetailsPage', { cam });

  protected async addSwitchBoard() {
    if ((await this.onboarding.addDevice()) === 'REFRESH') this.list.load();
  }

  protected changeWifiConfig = () => this.settings.changeWifi();

  private async getDevicesFromCache() {
    const home = this.local.getCurrentHome();
    const known = await this.cache
      .getCacheData<Record<string, RoomsDeviceList | undefined>>(CACHE_DICT.DEVICES_LIST)
      .catch(() => undefined);
    const list = known?.['devices_' + home];
    if (list && !this.list.value() && home === this.local.getCurrentHome())
      this.list.value.set(list);
  }
}
