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
import { refreshIfDeviceGone } from '../core/devices/if-device-gone';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { Err, Ok } from '../core/model/http-error';
import { latestOnly } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { DeviceHealth, FeatureSupport, WarrantyRecord } from '../core/rest/devices.calls';
import { LocalService } from '../core/storage/local.service';
import { DashboardModals } from '../dashboard/dashboard.modals';
import { OnboardingModals } from '../onboarding/onboarding.modals';
import { allFeatures } from './additional-features';
import { DeviceSettingsModals } from './device-settings.modals';
import { DeviceState } from './device-details-state';

/** One screen that looks after the device; name and explanation are keys of the dictionary. */
interface Entry {
  name: string;
  text: string;
  icon: string;
  isOffered?: boolean;
  open: () => unknown;
}

const { LOCKS, TY_SMART_CAM } = AppConstants;
const { GSM, WIFI_AND_GSM } = AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES;
const hasTelephone = new Set<number | undefined>([GSM, WIFI_AND_GSM]);
const { Ty } = AppConstants.THIRD_PARTY_DEVICE_TYPES;

/** What can be done for the device of the details page, and how each of its screens is opened. */
@Service({ autoProvided: false })
export class DeviceMenu {
  private readonly dashboard = inject(DashboardModals);
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly ifGone = refreshIfDeviceGone();
  private readonly local = inject(LocalService);
  private readonly modals = inject(DeviceSettingsModals);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly navCtrl = inject(NavService);
  private readonly newest = latestOnly();
  private readonly onboarding = inject(OnboardingModals);
  private readonly say = inject(Say);
  private readonly state = inject(DeviceState);

  readonly entries = computed(() => {
    const device = this.state.device();
    if (!device) return [];
    const info = device.device_info;
    const isOwn = !info?.third_party_device_type;
    const hasSlots = !!info?.can_have_sensors && !!info.can_have_modular_sensors;
    const entries: Entry[] = [
      {
        name: 'SwitchBoardDisplayPage.warranty',
        text: 'SwitchBoardDisplayPage.warrantyText',
        icon: shieldCheckmarkOutline,
        open: () => this.checkDeviceWarranty(),
      },
      {
        name: 'SwitchBoardDisplayPage.health',
        text: 'SwitchBoardDisplayPage.healthText',
        icon: pulseOutline,
        isOffered: isOwn,
        open: () => this.checkDeviceHealth(),
      },
      {
        name: 'SwitchBoardDisplayPage.configure',
        text: 'SwitchBoardDisplayPage.configureText',
        icon: settingsOutline,
        isOffered: isOwn,
        open: () => this.configureSwitchBoard(),
      },
      {
        name: 'SwitchBoardDisplayPage.sensors',
        text: 'SwitchBoardDisplayPage.sensorsText',
        icon: hardwareChipOutline,
        isOffered: isOwn && hasSlots,
        open: () => this.configureSensors(),
      },
      {
        name: 'SwitchBoardDisplayPage.networks',
        text: 'SwitchBoardDisplayPage.networksText',
        icon: wifiOutline,
        isOffered: this.state.networks().canKeepSeveral,
        open: () => this.navCtrl.push('ManageDeviceWifiPage', { id: device._id }),
      },
      {
        name: 'SwitchBoardDisplayPage.sms',
        text: 'SwitchBoardDisplayPage.smsText',
        icon: phonePortraitOutline,
        isOffered: hasTelephone.has(info?.connectivity_type),
        open: () => this.goToManageSMS(),
      },
      {
        name: 'SwitchBoardDisplayPage.calibrate',
        text: 'SwitchBoardDisplayPage.calibrateText',
        icon: resizeOutline,
        isOffered: device.device_type === 'curtain_driver',
        open: () => this.configureSwitchBoard(),
      },
      {
        name: 'SwitchBoardDisplayPage.pair',
        text: 'SwitchBoardDisplayPage.pairText',
        icon: linkOutline,
        isOffered: isOwn && (info?.dev_type ?? '') in LOCKS,
        open: () => this.navCtrl.push('PairLockPage', { id: device._id }),
      },
      {
        name: 'SwitchBoardDisplayPage.additional',
        text: 'SwitchBoardDisplayPage.additionalText',
        icon: optionsOutline,
        isOffered: !((info?.device_Type?.identifier ?? '') in TY_SMART_CAM),
        open: () => this.checkForAdditionalSetting(),
      },
      {
        name: 'SwitchBoardDisplayPage.hide',
        text: 'SwitchBoardDisplayPage.hideText',
        icon: eyeOffOutline,
        isOffered: !!device.switch_appliances?.length,
        open: () => this.hideSwitches(),
      },
    ];
    return entries.filter(({ isOffered = true }) => isOffered);
  });

  constructor() {
    inject(DestroyRef).onDestroy(() => this.newest(() => undefined));
    if (this.state.visit()?.auto_config && this.state.device()) void this.configureSwitchBoard();
  }

  /** Whoever opens something from the menu sees a device. */
  private device = () => this.state.device()!;

  /** What was chosen before opens nothing any more. */
  choose({ open }: Entry) {
    this.newest(() => undefined);
    open();
  }

  edit() {
    this.newest(() => undefined);
    const device = this.state.device();
    if (device) void this.modals.edit(device);
  }

  /** Opens a screen when the cloud has told what it shows, unless the user has gone on meanwhile. */
  private openWith<Answer>(
    request: (ok: Ok<Answer>, err: Err) => void,
    open: (answer: Answer) => unknown,
  ) {
    const isHere = () => this.navCtrl.isAt('SwitchBoardDisplayPage');
    request(
      this.newest((answer: Answer) => isHere() && void open(answer)),
      this.ifGone,
    );
  }

  private checkDeviceWarranty() {
    const { _id } = this.device();
    this.openWith<WarrantyRecord>(
      (ok, err) => this.ds.getUserDeviceWarranty(_id, 'warranty_information', ok, err),
      (details) => this.modals.openWarranty(details),
    );
  }

  private checkDeviceHealth() {
    const device = this.device();
    const [timefrom, timeto] = [new Date(), new Date()];
    timefrom.setDate(timefrom.getDate() - 7);
    this.openWith<DeviceHealth>(
      (ok, err) =>
        this.ds.postUserDeviceHealth({ device_id: device.wd_id, timefrom, timeto }, ok, err),
      (details) => this.modals.openHealth(device, details),
    );
  }

  /** Over its own access point: where it was on the home network says nothing any more. */
  private async configureSwitchBoard() {
    const { wd_id: device_id, device_info } = this.device();
    const { apikey, apiSecret, wifi_local_name, dev_type = '', device_Type } = device_info ?? {};
    const { wifi_exp = '', alias_name = '', configuration_video = '' } = device_Type ?? {};
    if (apiSecret) this.local.setSecret(device_id, apiSecret);
    if (wifi_local_name) this.local.setLocalIp(wifi_local_name, '');
    await this.onboarding.configureDevice(
      this.state.home(),
      {
        wifi_hot_name: wifi_exp + device_id,
        type_name: dev_type,
        type_alias_name: this.say.text(deviceTypeName(alias_name)),
        device_id,
        apikey,
        apiSecret,
      },
      configuration_video,
    );
    // It may be on another network now.
    this.state.reload();
  }

  private async configureSensors() {
    const device = this.device();
    if (!this.mqtt.whatsMyStatus(device.wd_id)) {
      this.say.alert(
        'SwitchBoardDisplayPage.notConnected',
        'SwitchBoardDisplayPage.notConnectedText',
      );
      return;
    }
    const home = this.state.home();
    await this.modals.configureSensors(device, home, () => this.state.fullConfig().sns);
  }

  private goToManageSMS() {
    const { _id: id, device_info: { phone_number, device_pin } = {} } = this.device();
    if (phone_number && device_pin) void this.navCtrl.push('ManageSmsAccessPage', { id });
    else this.say.alert('SwitchBoardDisplayPage.error', 'SwitchBoardDisplayPage.noNumber');
  }

  private checkForAdditionalSetting() {
    const device = this.device();
    if (device.device_info?.third_party_device_type === Ty) {
      const bell = this.state.tp_device_details();
      if (bell?.dps) void this.modals.openFeatures(device, this.state.home(), { bell });
      else this.say.alert('common.error', 'SwitchBoardDisplayPage.noData');
      return;
    }
    this.openWith<FeatureSupport>(
      (ok, err) => this.ds.getUserDeviceAdditionalSettings(device._id, allFeatures, ok, err),
      ({ message, features: settings }) =>
        message
          ? this.say.alert('SwitchBoardDisplayPage.features', message)
          : this.modals.openFeatures(device, this.state.home(), { settings }),
    );
  }

  private async hideSwitches() {
    const { switch_appliances: switch_shortcuts = [] } = this.device();
    await this.dashboard.openSwitchesList({ mode: 'switch_edit', switch_shortcuts });
    // Rooms show no hidden ones.
    this.events.publish('REFRESH_DEVICES', {});
  }
}
