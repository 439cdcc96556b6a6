import { computed, inject, linkedSignal, Service, untracked } from '@angular/core';
import { AppConstants } from '../core/brand/app-constants';
import { TyDevice, TyService } from '../core/cameras/ty.service';
import { deviceTypeName } from '../core/devices/device-type-name';
import { HomeConnection } from '../core/devices/home-connection';
import { matchConfigReceived } from '../core/devices/setting-sender';
import { Say } from '../core/dialogs/say.service';
import { homeRecords } from '../core/homes/home-records';
import { HomesState } from '../core/homes/homes-state';
import { shownRecord } from '../core/homes/shown-record';
import { DeviceInfo } from '../core/model/device';
import { onPageEnter } from '../core/pages/on-entry';
import { cloudData } from '../core/pages/cloud-data';
import { pageParams } from '../core/pages/page-params';
import { onAppEventWhileShown } from '../core/pages/on-app-event';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { currentConfig } from './current-config';
import { networksOf } from './device-networks';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    SwitchBoardDisplayPage: {
      /** Of the device's record. */
      id: string;
      /** Begins at once to give the device another Wi-Fi. */
      auto_config?: boolean;
    };
  }
}

const { POWER_SOURCE } = AppConstants.TUYA_DOOR_BELL_DPS;
const { Ty } = AppConstants.THIRD_PARTY_DEVICE_TYPES;

/** What the details page knows of its device. */
@Service({ autoProvided: false })
export class DeviceState {
  private readonly connection = inject(HomeConnection);
  private readonly homes = inject(HomesState);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly say = inject(Say);
  private readonly ty = inject(TyService);

  readonly visit = pageParams('SwitchBoardDisplayPage');
  private readonly id = computed(() => this.visit()?.id);
  private readonly records = homeRecords(['devices'], 60_000);
  readonly device = shownRecord('SwitchBoardDisplayPage', 'devices', this.id);
  /** The device stays in its home, whichever comes into use meanwhile. */
  readonly home = linkedSignal({
    source: this.id,
    computation: () => untracked(this.records.home),
  }).asReadonly();
  private known?: string;

  private readonly config = currentConfig(this.id);
  readonly fullConfig = computed(() => this.config.value()?.device_config ?? {});
  readonly networks = computed(() => networksOf(this.fullConfig()));

  private readonly platformData = cloudData<TyDevice>((ok, err) => {
    const { ty_dev_id: devId = '', ty_home_id: homeId = '' } = this.device()?.meta ?? {};
    this.ty.getDeviceData({ devId, homeId }).then(ok, (failure: unknown) => {
      console.info('The camera platform tells nothing', failure);
      err();
    });
  });
  /** Only devices of the camera platform have these. */
  readonly tp_device_details = this.platformData.value;

  /** A value that is still to come is undefined. */
  readonly details = computed(() => {
    const device = this.device();
    if (!device) return [];
    const { ip, timezoneId, dps } = this.tp_device_details() ?? {};
    const isLoading = this.config.status() === 'loading';
    const told = (value: string | undefined, otherwise: string) =>
      isLoading ? undefined : value || this.say.text(otherwise);
    const isOnBattery = String(dps?.[POWER_SOURCE]) === '0';
    const power = isOnBattery ? 'SwitchBoardDisplayPage.battery' : 'SwitchBoardDisplayPage.plug';
    return [
      { label: 'SwitchBoardDisplayPage.name', value: device.device_name },
      {
        label: 'SwitchBoardDisplayPage.type',
        value: this.say.text(
          deviceTypeName(device.device_info?.device_Type?.alias_name ?? device.device_type),
        ),
      },
      {
        label: 'SwitchBoardDisplayPage.home',
        value: this.homes.current()?.display_name ?? '',
      },
      {
        label: 'SwitchBoardDisplayPage.room',
        value: device.room_id?.name || this.say.text('SwitchBoardDisplayPage.noRoom'),
      },
      { label: 'SwitchBoardDisplayPage.id', value: device.wd_id },
      {
        label: 'SwitchBoardDisplayPage.network',
        value: told(this.networks().current, 'SwitchBoardDisplayPage.noNetwork'),
      },
      {
        label: 'SwitchBoardDisplayPage.version',
        value: told(this.fullConfig().version, 'SwitchBoardDisplayPage.noVersion'),
      },
      ...(ip ? [{ label: 'SwitchBoardDisplayPage.ip', value: ip }] : []),
      ...(timezoneId ? [{ label: 'SwitchBoardDisplayPage.timezone', value: timezoneId }] : []),
      ...(dps ? [{ label: 'SwitchBoardDisplayPage.power', value: this.say.text(power) }] : []),
    ];
  });

  constructor() {
    // This phone or another one has told the device something.
    onAppEventWhileShown('_mqt', (message) => {
      if (message.device_id === this.device()?.wd_id && matchConfigReceived(message)) this.reload();
    });
    onPageEnter(() => {
      const id = this.id();
      if (!id || id === this.known) return;
      this.known = id;
      this.meet();
    });
  }

  /** The device was told something new. */
  reload = () => this.config.load();

  private meet() {
    const { wd_id = '', device_info } = this.device() ?? {};
    const info: Partial<DeviceInfo> = device_info ?? {};
    this.platformData.reset();
    if (info.third_party_device_type === Ty) this.platformData.load();
    if (info.third_party_device_type) return;
    // It confirms its settings through the broker, and some do so encrypted.
    this.connection.open();
    this.connection.subscribeDevices([{ id: wd_id, info }]);
    this.mqtt.unsafePublish(wd_id, info.encryptKey);
  }
}
