/*
 * Shows the current home's devices and cameras in collapsible sections and leads to their detail
 * pages, to device setup and to the Wi-Fi change. The devices come from the home records and the
 * cameras from a separate request; `sections` merges both, and the set of expanded rooms is
 * derived from it. Since the two arrive independently, sections can first appear without cameras
 * and gain them later. Entering the page takes over its parameters and requests the cameras, while
 * entering a home first clears the parameters and cameras.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { addCircle, chevronForward, videocamOutline, wifi } from 'ionicons/icons';
import { cameraId } from '../core/utils/record-ids';
import { deviceName } from '../core/utils/devices';
import { homeRecords } from '../core/homes/home-records';
import { HomesState } from '../core/homes/homes-state';
import { splitMarkedText } from '../core/language/text-pieces';
import { Camera } from '../core/model/camera';
import { UserDevice } from '../core/model/device';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { cloudData } from '../core/pages/cloud-data';
import { onRefreshDue } from '../core/pages/refresh';
import { onAppEvent } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { MetaService } from '../core/rest/meta.service';
import { LocalService } from '../core/storage/local.service';
import { DeviceSettingsModals } from '../device-settings/device-settings.modals';
import { FloatingButton } from '../ui/floating-button';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { DeviceSection, findRoomsWithNewDevices, toSections } from './device-sections';
import { OnboardingModals } from './onboarding.modals';

/**
 * Declaration merging adds this page's entry to the shared interface and leaves the entries of
 * other pages in place, so its parameters are typed where the page is opened and where it takes
 * them.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** The room that is expanded at first. */
    SboardListPage: { room_id?: string } | undefined;
  }
}

/**
 * What decides which rooms are expanded. `linkedSignal` hands the previous object back to the
 * computation, which compares the old sections with the new ones. `hasCameras` is needed because a
 * section with an empty camera list does not tell whether the cameras have arrived.
 */
interface ShownSections {
  sections: DeviceSection[];
  hasCameras: boolean;
  params: { room_id?: string } | undefined;
}

/** The devices of the current home by room, and the button to add one. */
@Component({
  selector: 'page-sboard-list',
  imports: [
    FloatingButton,
    IonContent,
    IonIcon,
    IonList,
    PageHeader,
    DataStatusRow,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'SboardListPage.title' | translate" backTo="/app/settings" />
    <ion-content>
      @if (!list.value()) {
        <ion-list><ui-data-status-row [data]="list" /></ion-list>
      } @else if (isEmpty()) {
        <section class="empty">
          <img src="assets/img/box.svg" width="138" height="98" alt="" />
          <h2>{{ 'SboardListPage.noDevices' | translate }}</h2>
          <p class="quiet">
            @for (piece of splitMarkedText('SboardListPage.toAdd' | translate); track $index) {
              @if (piece.tag) {
                <b>{{ piece.text }}</b>
              } @else {
                <span>{{ piece.text }}</span>
              }
            }
          </p>
          <ol class="quiet">
            <li>
              @for (piece of splitMarkedText('SboardListPage.tapOn' | translate); track $index) {
                @if (piece.tag) {
                  <ion-icon aria-hidden="true" [icon]="icons.addCircle" />
                } @else {
                  <span>{{ piece.text }}</span>
                }
              }
            </li>
            <li>{{ 'SboardListPage.scan' | translate }}</li>
          </ol>
        </section>
      } @else {
        <p class="group-heading">{{ 'SboardListPage.all' | translate: { home: homeName() } }}</p>
      }
      @for (section of sections(); track section.room_id) {
        @let isOpen = openRoomIds().has(section.room_id);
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
                [style.--bar]="getColour(device, section)"
                [label]="getDeviceName(device)"
                [description]="section.room_name"
                (click)="goToSwitchBoardDetails(device)"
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
          <ui-floating-button
            [label]="'SboardListPage.addDevice' | translate"
            (click)="addSwitchBoard()"
          />
        }
        <ui-floating-button
          kind="secondary"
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
  /**
   * Templates reach only members of the class, so imported functions and icons are repeated as
   * fields.
   */
  protected readonly splitMarkedText = splitMarkedText;
  protected readonly icons = { addCircle, chevronForward, videocamOutline, wifi };
  private readonly ds = inject(DataService).background;
  private readonly homes = inject(HomesState);
  private readonly local = inject(LocalService);
  private readonly meta = inject(MetaService);
  private readonly navCtrl = inject(NavService);
  private readonly onboarding = inject(OnboardingModals);
  private readonly settings = inject(DeviceSettingsModals);
  /**
   * Read once, when the page is created. For demo users the template leaves out the button to add
   * a device, but keeps the one for the Wi-Fi.
   */
  protected readonly demoFlag = this.local.isDemoUser();

  protected readonly params = signal<{ room_id?: string } | undefined>(undefined);
  private readonly records = homeRecords(['devices']);
  protected readonly list = this.records.devices;
  protected readonly homeName = computed(() => this.homes.current()?.display_name ?? '');
  /** On first use the colours arrive together with the list. */
  private readonly colours = computed(() => this.list.value() && this.meta.displayColors());
  /**
   * Home and user are read when a request starts, not when this field is created, so a load after
   * a change of home asks for the new home.
   */
  private readonly cameras = cloudData<Camera[]>((ok, err) =>
    this.ds.getCameras(this.records.home(), this.local.getUser()._id, ok, err),
  );
  /**
   * Stays empty until the devices are there, even if the cameras arrive first. Missing cameras
   * count as none, so the devices do not wait for them or disappear if their request fails.
   */
  protected readonly sections = computed(() => {
    const list = this.list.value();
    return list ? toSections(list, this.cameras.value() ?? []) : [];
  });
  /** Ids of expanded rooms. Kept after a reload, which also expands rooms with new devices. */
  protected readonly openRoomIds = linkedSignal<ShownSections, ReadonlySet<string | undefined>>({
    // Runs again when the sections, the cameras or the parameters change. Rooms toggled by hand
    // are not lost then: they are part of `previous.value`.
    source: () => ({
      sections: this.sections(),
      hasCameras: !!this.cameras.value(),
      params: this.params(),
    }),
    computation: ({ sections, params }, previous) => {
      // Parameters are compared by identity: a new object starts the selection afresh, even if it
      // names the same room. The selection is also made afresh if there were no sections before,
      // as when the list first arrives.
      if (previous?.source.sections.length && previous.source.params === params) {
        const before = previous.source;
        // The cameras are loaded separately: in the first response none is new.
        const compared = before.hasCameras
          ? sections
          : sections.map((section) => ({ ...section, cameras: [] }));
        // Rooms are only added here, never closed. If A is open and B gets a new device, the
        // result is A and B; a closed C without new devices stays closed.
        return new Set([...previous.value, ...findRoomsWithNewDevices(compared, before.sections)]);
      }
      // Without parameters, only the first room is expanded.
      const requestedRoomId = params ? params.room_id : '';
      // The fallback is '' and not undefined because a section's `room_id` can be undefined and
      // would then match, too. With sections r1, r2 and one without an id, no parameters open r1,
      // and a `room_id` of r2 opens r2. An id that matches no section opens nothing.
      const open = sections.filter(
        ({ room_id }, index) => room_id === requestedRoomId || (!requestedRoomId && index === 0),
      );
      return new Set(open.map(({ room_id }) => room_id));
    },
  });

  constructor() {
    this.homes.loadCached();
    const load = () => this.cameras.load();
    onPageEnter(() => {
      const params = this.navCtrl.takeParams('SboardListPage');
      // Without new parameters the old ones stay, so that coming back to the page keeps the rooms
      // as the user left them.
      if (params) this.params.set(params);
      load();
    });
    // Requests the cameras alone; the devices come through `records`.
    onRefreshDue(load);
    onAppEvent('__entered_home', () => {
      // The parameters may name a room of the home that was left.
      this.params.set(undefined);
      this.cameras.reset();
      load();
    });
  }

  /**
   * False while the list is missing, since an undefined length is not 0. A room without devices
   * already makes the home non-empty, and cameras are not considered.
   */
  protected isEmpty() {
    const { rooms, other_devices } = this.list.value() ?? {};
    return rooms?.length === 0 && other_devices?.length === 0;
  }

  protected readonly getDeviceName = deviceName;

  /**
   * Undefined leaves the `--bar` style unset: that applies to sections without a room name and as
   * long as there are no colours. Otherwise a device without a `display_color` looks up -1, and a
   * lookup that finds nothing gives black.
   */
  protected getColour({ display_color }: UserDevice, { room_name }: DeviceSection) {
    const colours = this.colours();
    return colours && room_name ? (colours[display_color ?? -1] ?? '#000') : undefined;
  }

  protected toggleSection({ room_id }: DeviceSection) {
    // Works on a copy because signals compare by identity: changing the current set in place would
    // not update the view.
    const roomIds = new Set(this.openRoomIds());
    // `delete` returns true if the room was open, which closes it; otherwise the room is added and
    // opens.
    if (!roomIds.delete(room_id)) roomIds.add(room_id);
    this.openRoomIds.set(roomIds);
  }

  protected goToSwitchBoardDetails = ({ _id: id }: UserDevice) =>
    this.navCtrl.push('SwitchBoardDisplayPage', { id });

  protected goToCamera = (cam: Camera) =>
    this.navCtrl.push('CameraDetailsPage', { id: cameraId(cam) });

  /**
   * Waits until the setup has closed. Any result but 'REFRESH' leaves the lists as they are.
   * Devices and cameras are loaded separately, so both are requested again; a room that gained a
   * device then expands through `openRoomIds`.
   */
  protected async addSwitchBoard() {
    const result = await this.onboarding.addDevice(this.records.home());
    if (result !== 'REFRESH') return;
    this.records.refresh(['devices']);
    this.cameras.load();
  }

  protected changeWifiConfig = () => this.settings.changeWifi(this.records.home());
}
