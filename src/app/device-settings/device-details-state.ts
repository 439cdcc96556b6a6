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
import { onPageEnter } from '../core/pages/on-page-enter';
import { cloudData } from '../core/pages/cloud-data';
import { pageParams } from '../core/pages/page-params';
import { onAppEventWhileShown } from '../core/pages/on-app-event';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { currentConfig } from './current-config';
import { parseDeviceNetworks } from './device-networks';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    SwitchBoardDisplayPage: {
      /** Id of the device's record. */
      id: string;
      /** Starts the Wi-Fi setup at once. */
      auto_config?: boolean;
    };
  }
}

const { POWER_SOURCE } = AppConstants.TUYA_DOOR_BELL_DPS;
const { Ty } = AppConstants.THIRD_PARTY_DEVICE_TYPES;

/** The device on the details page, with its configuration. */
@Service({ autoProvided: false })
export class DeviceDetailsState {
  private readonly connection = inject(HomeConnection);
  private readonly homes = inject(HomesState);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly say = inject(Say);
  private readonly ty = inject(TyService);

  readonly params = pageParams('SwitchBoardDisplayPage');
  private readonly id = computed(() => this.params()?.id);
  private readonly records = homeRecords(['devices'], 60_000);
  readonly device = shownRecord('SwitchBoardDisplayPage', 'devices', this.id);
  /** Stays the same when another home becomes the current one. */
  readonly homeId = linkedSignal({
    source: this.id,
    computation: () => untracked(this.records.home),
  }).asReadonly();
  private connectedId?: string;

  private readonly config = currentConfig(this.id);
  readonly fullConfig = computed(() => this.config.value()?.device_config ?? {});
  readonly networks = computed(() => parseDeviceNetworks(this.fullConfig()));

  private readonly vendorData = cloudData<TyDevice>((ok, err) => {
    const { ty_dev_id: devId = '', ty_home_id: homeId = '' } = this.device()?.meta ?? {};
    this.ty.getDeviceData({ devId, homeId }).then(ok, (failure: unknown) => {
      console.info('Could not load data from the camera platform', failure);
      err();
    });
  });
  /** Only for devices of the camera platform. */
  readonly tp_device_details = this.vendorData.value;

  /** A value that is still loading is undefined. */
  readonly details = computed(() => {
    const device = this.device();
    if (!device) return [];
    const { ip, timezoneId, dps } = this.tp_device_details() ?? {};
    const isLoading = this.config.status() === 'loading';
    const configValue = (value: string | undefined, fallback: string) =>
      isLoading ? undefined : value || this.say.translate(fallback);
    const isOnBattery = String(dps?.[POWER_SOURCE]) === '0';
    const powerLabel = isOnBattery
      ? 'SwitchBoardDisplayPage.battery'
      : 'SwitchBoardDisplayPage.plug';
    return [
      { label: 'SwitchBoardDisplayPage.name', value: device.device_name },
      {
        label: 'SwitchBoardDisplayPage.type',
        value: this.say.translate(
          deviceTypeName(device.device_info?.device_Type?.alias_name ?? device.device_type),
        ),
      },
      {
        label: 'SwitchBoardDisplayPage.home',
        value: this.homes.current()?.display_name ?? '',
      },
      {
        label: 'SwitchBoardDisplayPage.room',
        value: device.room_id?.name || this.say.translate('SwitchBoardDisplayPage.noRoom'),
      },
      { label: 'SwitchBoardDisplayPage.id', value: device.wd_id },
      {
        label: 'SwitchBoardDisplayPage.network',
        value: configValue(this.networks().current, 'SwitchBoardDisplayPage.noNetwork'),
      },
      {
        label: 'SwitchBoardDisplayPage.version',
        value: configValue(this.fullConfig().version, 'SwitchBoardDisplayPage.noVersion'),
      },
      ...(ip ? [{ label: 'SwitchBoardDisplayPage.ip', value: ip }] : []),
      ...(timezoneId ? [{ label: 'SwitchBoardDisplayPage.timezone', value: timezoneId }] : []),
      ...(dps
        ? [{ label: 'SwitchBoardDisplayPage.power', value: this.say.translate(powerLabel) }]
        : []),
    ];
  });

  constructor() {
    // The device has received a new configuration, from this phone or another one.
    onAppEventWhileShown('_mqt', (message) => {
      if (message.device_id === this.device()?.wd_id && matchConfigReceived(message))
        this.reloadConfig();
    });
    onPageEnter(() => {
      const id = this.id();
      if (!id || id === this.connectedId) return;
      this.connectedId = id;
      this.connectToDevice();
    });
  }

  reloadConfig = () => this.config.load();

  private connectToDevice() {
    const { wd_id = '', device_info } = this.device() ?? {};
    const info: Partial<DeviceInfo> = device_info ?? {};
    this.vendorData.reset();
    if (info.third_party_device_type === Ty) this.vendorData.load();
    if (info.third_party_device_type) return;
    // The device confirms its settings through the broker, some devices encrypted.
    this.connection.open();
    this.connection.subscribeDevices([{ id: wd_id, info }]);
    this.mqtt.unsafePublish(wd_id, info.encryptKey);
  }
}
