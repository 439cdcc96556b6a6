import { computed, DestroyRef, inject, Service } from '@angular/core';
import {
  eyeOffOutline,
  hardwareChipOutline,
  linkOutline,
  optionsOutline,
  phonePortraitOutline,
  pulseOutline,
  resizeOutline,
  settingsOutline,
  shieldCheckmarkOutline,
  wifiOutline,
} from 'ionicons/icons';
import { AppConstants } from '../core/brand/app-constants';
import { deviceTypeName } from '../core/devices/device-type-name';
import { refreshIfDeviceGone } from '../core/devices/device-gone';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { Err, Ok } from '../core/model/http-error';
import { latestOnly } from '../core/pages/exclusive-request';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { DeviceHealth, FeatureSupport, WarrantyRecord } from '../core/rest/devices.calls';
import { LocalService } from '../core/storage/local.service';
import { DashboardModals } from '../dashboard/dashboard.modals';
import { OnboardingModals } from '../onboarding/onboarding.modals';
import { featureNames } from './additional-features';
import { DeviceSettingsModals } from './device-settings.modals';
import { DeviceDetailsState } from './device-details-state';

/** A row of the menu; name and description are dictionary keys. */
interface MenuEntry {
  name: string;
  description: string;
  icon: string;
  isAvailable?: boolean;
  open: () => unknown;
}

const { LOCKS, TY_SMART_CAM } = AppConstants;
const { GSM, WIFI_AND_GSM } = AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES;
const smsConnectivityTypes = new Set<number | undefined>([GSM, WIFI_AND_GSM]);
const { Ty } = AppConstants.THIRD_PARTY_DEVICE_TYPES;

/** The menu of the device details page: which entries the device has, and what they open. */
@Service({ autoProvided: false })
export class DeviceMenu {
  private readonly dashboardModals = inject(DashboardModals);
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly refreshIfGone = refreshIfDeviceGone();
  private readonly local = inject(LocalService);
  private readonly modals = inject(DeviceSettingsModals);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly navCtrl = inject(NavService);
  private readonly latestOnly = latestOnly();
  private readonly onboardingModals = inject(OnboardingModals);
  private readonly say = inject(Say);
  private readonly state = inject(DeviceDetailsState);

  readonly entries = computed(() => {
    const device = this.state.device();
    if (!device) return [];
    const info = device.device_info;
    const isFirstParty = !info?.third_party_device_type;
    const hasSensorSlots = !!info?.can_have_sensors && !!info.can_have_modular_sensors;
    const entries: MenuEntry[] = [
      {
        name: 'SwitchBoardDisplayPage.warranty',
        description: 'SwitchBoardDisplayPage.warrantyText',
        icon: shieldCheckmarkOutline,
        open: () => this.checkDeviceWarranty(),
      },
      {
        name: 'SwitchBoardDisplayPage.health',
        description: 'SwitchBoardDisplayPage.healthText',
        icon: pulseOutline,
        isAvailable: isFirstParty,
        open: () => this.checkDeviceHealth(),
      },
      {
        name: 'SwitchBoardDisplayPage.configure',
        description: 'SwitchBoardDisplayPage.configureText',
        icon: settingsOutline,
        isAvailable: isFirstParty,
        open: () => this.configureSwitchBoard(),
      },
      {
        name: 'SwitchBoardDisplayPage.sensors',
        description: 'SwitchBoardDisplayPage.sensorsText',
        icon: hardwareChipOutline,
        isAvailable: isFirstParty && hasSensorSlots,
        open: () => this.configureSensors(),
      },
      {
        name: 'SwitchBoardDisplayPage.networks',
        description: 'SwitchBoardDisplayPage.networksText',
        icon: wifiOutline,
        isAvailable: this.state.networks().canKeepSeveral,
        open: () => this.navCtrl.push('ManageDeviceWifiPage', { id: device._id }),
      },
      {
        name: 'SwitchBoardDisplayPage.sms',
        description: 'SwitchBoardDisplayPage.smsText',
        icon: phonePortraitOutline,
        isAvailable: smsConnectivityTypes.has(info?.connectivity_type),
        open: () => this.goToManageSMS(),
      },
      {
        name: 'SwitchBoardDisplayPage.calibrate',
        description: 'SwitchBoardDisplayPage.calibrateText',
        icon: resizeOutline,
        isAvailable: device.device_type === 'curtain_driver',
        open: () => this.configureSwitchBoard(),
      },
      {
        name: 'SwitchBoardDisplayPage.pair',
        description: 'SwitchBoardDisplayPage.pairText',
        icon: linkOutline,
        isAvailable: isFirstParty && (info?.dev_type ?? '') in LOCKS,
        open: () => this.navCtrl.push('PairLockPage', { id: device._id }),
      },
      {
        name: 'SwitchBoardDisplayPage.additional',
        description: 'SwitchBoardDisplayPage.additionalText',
        icon: optionsOutline,
        isAvailable: !((info?.device_Type?.identifier ?? '') in TY_SMART_CAM),
        open: () => this.checkForAdditionalSetting(),
      },
      {
        name: 'SwitchBoardDisplayPage.hide',
        description: 'SwitchBoardDisplayPage.hideText',
        icon: eyeOffOutline,
        isAvailable: !!device.switch_appliances?.length,
        open: () => this.hideSwitches(),
      },
    ];
    return entries.filter(({ isAvailable = true }) => isAvailable);
  });

  constructor() {
    inject(DestroyRef).onDestroy(() => this.latestOnly(() => undefined));
    if (this.state.params()?.auto_config && this.state.device()) void this.configureSwitchBoard();
  }

  /** Only for menu entries, which are shown once the device is loaded. */
  private getDevice = () => this.state.device()!;

  /** Cancels the screen that was still loading. */
  choose({ open }: MenuEntry) {
    this.latestOnly(() => undefined);
    open();
  }

  edit() {
    this.latestOnly(() => undefined);
    const device = this.state.device();
    if (device) void this.modals.edit(device);
  }

  /**
   * Loads data and then opens its screen, unless the user has chosen something else or left the
   * page.
   */
  private loadAndOpen<Answer>(
    request: (ok: Ok<Answer>, err: Err) => void,
    open: (answer: Answer) => unknown,
  ) {
    const isPageOpen = () => this.navCtrl.isAt('SwitchBoardDisplayPage');
    request(
      this.latestOnly((answer: Answer) => isPageOpen() && void open(answer)),
      this.refreshIfGone,
    );
  }

  private checkDeviceWarranty() {
    const { _id } = this.getDevice();
    this.loadAndOpen<WarrantyRecord>(
      (ok, err) => this.ds.getUserDeviceWarranty(_id, 'warranty_information', ok, err),
      (details) => this.modals.openWarranty(details),
    );
  }

  private checkDeviceHealth() {
    const device = this.getDevice();
    const timefrom = new Date();
    const timeto = new Date();
    timefrom.setDate(timefrom.getDate() - 7);
    this.loadAndOpen<DeviceHealth>(
      (ok, err) =>
        this.ds.postUserDeviceHealth({ device_id: device.wd_id, timefrom, timeto }, ok, err),
      (details) => this.modals.openHealth(device, details),
    );
  }

  /**
   * The setup uses the device's own access point, so the known LAN address is dropped. Without a new
   * network the device keeps it.
   */
  private async configureSwitchBoard() {
    const { wd_id: device_id, device_info } = this.getDevice();
    const { apikey, apiSecret, wifi_local_name, dev_type = '', device_Type } = device_info ?? {};
    const { wifi_exp = '', alias_name = '', configuration_video = '' } = device_Type ?? {};
    if (apiSecret) this.local.setSecret(device_id, apiSecret);
    const name = wifi_local_name ?? '';
    const address = this.local.getLocalIp(name);
    if (name) this.local.setLocalIp(name, '');
    const result = await this.onboardingModals.configureDevice(
      this.state.homeId(),
      {
        wifi_hot_name: wifi_exp + device_id,
        type_name: dev_type,
        type_alias_name: this.say.translate(deviceTypeName(alias_name)),
        reset_pattern: device_Type?.base_device_type?.reset_pattern,
        device_id,
        apikey,
        apiSecret,
      },
      configuration_video,
    );
    const hasNewNetwork = result === 'REFRESH';
    if (address && !hasNewNetwork && !this.local.getLocalIp(name))
      this.local.setLocalIp(name, address);
    // The device may be on another network now.
    this.state.reloadConfig();
  }

  private async configureSensors() {
    const device = this.getDevice();
    if (!this.mqtt.whatsMyStatus(device.wd_id)) {
      this.say.alert(
        'SwitchBoardDisplayPage.notConnected',
        'SwitchBoardDisplayPage.notConnectedText',
      );
      return;
    }
    const home = this.state.homeId();
    await this.modals.configureSensors(device, home, () => this.state.fullConfig().sns);
  }

  private goToManageSMS() {
    const { _id: id, device_info: { phone_number, device_pin } = {} } = this.getDevice();
    if (phone_number && device_pin) void this.navCtrl.push('ManageSmsAccessPage', { id });
    else this.say.alert('SwitchBoardDisplayPage.error', 'SwitchBoardDisplayPage.noNumber');
  }

  private checkForAdditionalSetting() {
    const device = this.getDevice();
    if (device.device_info?.third_party_device_type === Ty) {
      const bell = this.state.tp_device_details();
      if (bell?.dps) void this.modals.openFeatures(device, this.state.homeId(), { bell });
      else this.say.alert('common.error', 'SwitchBoardDisplayPage.noData');
      return;
    }
    this.loadAndOpen<FeatureSupport>(
      (ok, err) => this.ds.getUserDeviceAdditionalSettings(device._id, featureNames, ok, err),
      ({ message, features: settings }) =>
        message
          ? this.say.alert('SwitchBoardDisplayPage.features', message)
          : this.modals.openFeatures(device, this.state.homeId(), { settings }),
    );
  }

  private async hideSwitches() {
    const { switch_appliances: switch_shortcuts = [] } = this.getDevice();
    await this.dashboardModals.openSwitchesList({ mode: 'switch_edit', switch_shortcuts });
    // Rooms do not show hidden switches.
    this.events.publish('REFRESH_DEVICES', {});
  }
}
