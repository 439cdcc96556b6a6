/*
 * Guides the user through adding a gateway: confirm setup mode, scan, connect, choose a Wi-Fi
 * network, name it, initialize it and register it. LockSetup holds the current phase and the
 * selected gateway, and the handlers here move it on. Initialization happens over Bluetooth with
 * an account fetched from the cloud; the cloud then registers the gateway and receives its
 * details. A gateway that was initialized but not registered carries its details in `made`, and
 * skips straight to naming and registration.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { bulb } from 'ionicons/icons';
import { brandNames } from '../../core/brand/environment';
import { LoaderService } from '../../core/dialogs/loader.service';
import { macIDToDeviceId } from '../../core/utils/devices';
import { WifiPasswords } from '../../core/devices/wifi-passwords';
import { BLEService } from '../../core/locks/ble.service';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { latestOnly, exclusiveAction } from '../../core/pages/exclusive-request';
import { Request } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { GatewayNetwork, ScannedGateway } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { FoundNetwork, NetworkList } from '../../ui/setup/network-list';
import { SetupView } from '../../ui/setup/setup-view';
import { mergeGatewayNetworks } from './merge-gateway-networks';
import { LockSetup, NearbyDevice } from './lock-setup';
import { LockSetupFrame } from './lock-setup-frame';

/** What a gateway reported when it was initialized, and the network that it joined. */
interface InitializedGateway {
  /**
   * These fields are spread into the upload request as they are, so renaming one changes what is
   * sent.
   */
  modelNum: string;
  hardwareRevision: string;
  firmwareRevision: string;
  networkName: string | undefined;
}
interface NewGateway extends NearbyDevice {
  /** Set if only the registration is missing. */
  made?: InitializedGateway;
}

/** Network name for a gateway that joins none yet. */
const noNetworkName = 'WUBO_SW';

/** Adds a third-party gateway to the home and connects it to the Wi-Fi. */
@Component({
  selector: 'app-add-tong-gateway',
  imports: [IonCheckbox, IonIcon, LockSetupFrame, NetworkList, SetupView, TranslatePipe],
  template: `
    <locks-setup-frame
      [lockSetup]="setup"
      [canContinue]="light_blink() || setup.phase() !== 'instructions'"
      [note]="network() ? '' : ('AddTongGatewayPage.noWifi' | translate)"
      (selected)="selectGateway($event)"
      (next)="next()"
    >
      @if (setup.phase() === 'instructions') {
        <ion-icon class="light" aria-hidden="true" [icon]="bulb" />
        <h2>{{ 'AddTongGatewayPage.instructions' | translate }}</h2>
        <p>{{ 'AddTongGatewayPage.step1' | translate }}</p>
        <p>{{ 'AddTongGatewayPage.step2' | translate }}</p>
        <p>{{ 'AddTongGatewayPage.step3' | translate }}</p>
        <ion-checkbox
          labelPlacement="end"
          justify="start"
          [checked]="light_blink()"
          (ionChange)="light_blink.set($event.detail.checked)"
        >
          {{ 'AddTongGatewayPage.settingmode' | translate }}
        </ion-checkbox>
      } @else {
        <ui-setup-view
          illustration="join"
          [heading]="'AddTongGatewayPage.select' | translate"
          [text]="'AddTongGatewayPage.homeWifi' | translate: { app }"
        />
        <ui-network-list
          [networks]="networks()"
          [selectedSsid]="ssid()"
          [isScanning]="isScanning()"
          (chosen)="routerSelect($event)"
          (scanTapped)="getWifi()"
          >{{ 'AddTongGatewayPage.wifiName' | translate }}</ui-network-list
        >
      }
    </locks-setup-frame>
  `,
  styleUrl: './add-tong-gateway.scss',
})
export class AddTongGatewayPage {
  protected readonly bulb = bulb;
  protected readonly app = brandNames().app;
  /** The user has confirmed that the gateway is in setup mode. */
  protected readonly light_blink = signal(false);
  protected readonly networks = signal<FoundNetwork[]>([]);
  protected readonly isScanning = signal(false);
  protected readonly ssid = signal<string | undefined>(undefined);
  /** The network that the gateway joins or has joined. */
  protected readonly network = computed(() => {
    // For an initialized gateway the network is already settled, and ssid() may be empty because
    // the network step was skipped.
    const made = this.setup.selected()?.made;
    return made ? made.networkName : this.ssid();
  });
  /**
   * Belongs to the network in ssid; undefined for an open network or when none is chosen.
   */
  private pass: string | undefined;
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly loader = inject(LoaderService);
  private readonly latestOnly = latestOnly();
  private readonly passwords = inject(WifiPasswords);
  protected readonly setup = new LockSetup<NewGateway>({
    firstPhase: 'instructions',
    backTargets: {
      bluetooth: 'out',
      instructions: 'out',
      scanning: 'instructions',
      nothing: 'instructions',
      network: 'scanning',
      // An initialized gateway came here directly from the scan list, so going back must not lead
      // to the network step.
      name: ({ made }) => (made ? 'scanning' : 'network'),
    },
    scan: (onFound) =>
      this.ble.tongTongScanGateways((report) => {
        // Reports arrive either as JSON text or as an object; both are reduced to the address and
        // name that the setup works with.
        const { mAddress: address, name } =
          typeof report === 'string' ? (JSON.parse(report) as ScannedGateway) : report;
        onFound({ address, name });
      }),
    stopScan: () => this.ble.tongTongStopScanGateways(),
    scanErrorCode: 'ETGS200',
    storageKey: 'unregistered_gateways',
  });

  protected next() {
    const { setup } = this;
    if (setup.phase() === 'instructions') setup.scan();
    else if (!setup.moveOn('network', 'name')) this.initGateway();
  }

  protected selectGateway(gateway: NewGateway) {
    const { setup } = this;
    // Needs neither a connection nor a network, so naming can start without waiting for the scan
    // to stop.
    if (gateway.made) {
      setup.selected.set(gateway);
      void setup.stopScan();
      return setup.phase.set('name');
    }
    // The connection starts after the scan has stopped, not alongside it.
    const connecting = setup
      .stopScan()
      .then(() => this.ble.tongTongConnectGateway(gateway.address));
    const attempt = setup.startAttempt();
    // Both outcomes are bound to this attempt, so one that has been superseded does not change the
    // phase.
    this.loader.during(connecting).then(
      attempt.ifCurrent(() => {
        setup.selected.set(gateway);
        setup.phase.set('network');
        // Comes after the gateway is selected, because getWifi returns at once without one.
        this.getWifi();
      }),
      attempt.ifCurrent((error: unknown) => setup.fail('ETGC200', { back: 'scanning' }, error)),
    );
  }

  /** Starts a scan on the gateway, which reports the networks in several lists. */
  protected getWifi() {
    const gateway = this.setup.selected();
    if (!gateway) return;
    this.isScanning.set(true);
    // Reports and the failure below go through the same wrapped callback, so an outdated scan
    // cannot end the indicator of a newer one.
    const onReport = this.latestOnly((report: GatewayNetwork[] | 'OK') => {
      // 'OK' marks the end of the scan. Each list before it is merged into the known networks,
      // which also survive a new scan.
      if (report === 'OK') this.isScanning.set(false);
      else this.networks.update((known) => mergeGatewayNetworks(known, report));
    });
    // A failed scan is treated as a finished one: the user keeps the networks found so far and can
    // continue without Wi-Fi.
    this.ble.tongTongScanWifi(gateway.address, onReport).catch((error: unknown) => {
      console.info('The gateway does not scan for networks', error);
      onReport('OK');
    });
  }

  /** Open networks have no password. */
  protected readonly routerSelect = exclusiveAction(async (ssid: string) => {
    const { passwords, setup } = this;
    // Choosing the same network again offers its last password; another network must not inherit
    // it.
    if (ssid !== this.ssid()) this.pass = undefined;
    this.ssid.set(ssid);
    // Undefined means cancelled, and the network is deselected below. Empty text means an open
    // network: it stays selected without a password, and the user continues with the next button.
    // Any other text is checked first.
    const typed = await passwords.promptFor(this.pass ?? '');
    const password = typed && passwords.trimAndCheck(typed);
    // A rejected password leaves the selection and the previous password as they were.
    if (typed && password === undefined) return;
    this.pass = password || undefined;
    if (typed === undefined) this.ssid.set(undefined);
    if (!password) return;
    // A confirmed password moves on without the next button; otherwise it is forgotten, while the
    // network stays selected.
    if (await passwords.confirm()) setup.moveOn('network', 'name');
    else this.pass = undefined;
  });

  /** Uses the home's account at the vendor, whose password is never stored or shown. */
  private initGateway() {
    const { ds, setup } = this;
    const gateway = setup.selected();
    // Leaving the naming phase also guards against a second tap, which finds the setup already
    // configuring.
    if (!gateway || !setup.moveOn('name', 'configuring')) return;
    // The gateway itself is ready, so only the registration is repeated.
    if (gateway.made) return void this.registerGateway(gateway, gateway.made);
    const onError = (error?: unknown) => setup.fail('ETGI200', { back: 'name' }, error);
    const initialize = (account: { uid?: number; pass?: string } | null) => {
      const { uid, pass } = account ?? {};
      // A missing account, uid or password ends here, before anything is sent to the gateway.
      if (!uid || !pass) return onError();
      const networkName = this.ssid();
      // The gateway gets the substitute name when no network is chosen, but the record keeps
      // undefined, so the page can still tell that it joined none. Registration runs inside the
      // chain, so an error thrown there ends in onError too.
      this.ble
        .tongTongInitGateway(gateway.address, uid, pass, networkName ?? noNetworkName, this.pass)
        .then(({ modelNum, hardwareRevision, firmwareRevision }) =>
          this.registerGateway(gateway, {
            modelNum,
            hardwareRevision,
            firmwareRevision,
            networkName,
          }),
        )
        .catch(onError);
    };
    ds.postTongUidApi({ home_id: setup.step.homeId }, initialize, () => onError());
  }

  /**
   * Reached right after initialization or later for a gateway that was left unregistered. The
   * address and `made` are passed along, so a later attempt does not have to initialize again.
   */
  private registerGateway({ address, name }: NearbyDevice, made: InitializedGateway) {
    const { ds, setup } = this;
    const home_id = setup.step.homeId;
    const body = {
      intent: TT_API_INTENTS.INIT_GATEWAY,
      home_id,
      gatewayAlias: setup.alias(),
      gatewayNetMac: address,
      device_id: macIDToDeviceId(address),
    };
    const send: Request<unknown> = (ok, err) => {
      const onAnswer = (answer: unknown) => {
        // Object() turns a null answer into an empty object, so it counts as a failure instead of
        // throwing.
        const { gatewayId } = Object(answer) as { gatewayId?: unknown };
        // An answer without an id is no success: the upload that follows needs the id to name the
        // gateway.
        if (gatewayId) ok(gatewayId);
        else err();
      };
      ds.postTongGatewayApi(body, onAnswer, err, false, true);
    };
    return setup.register(
      { address, name, made },
      {
        errorCode: 'ETGI200',
        send,
        // The setup is not done yet at this point; uploadDetails sets the final phase.
        onDone: (gatewayId) => this.uploadDetails({ home_id, gatewayId, ...made }),
        lossText: 'AddTongGatewayPage.unregistered',
      },
    );
  }

  /** Completes the record of a registered gateway. */
  private uploadDetails(details: { home_id: string; gatewayId: unknown } & InitializedGateway) {
    const { ds, setup } = this;
    // Repeats just the upload, since the gateway is registered by now. It runs only if the setup
    // can leave the failed phase, so repeated taps send one request.
    const retry = () => setup.moveOn('failed', 'configuring') && this.uploadDetails(details);
    ds.postTongGatewayApi(
      { intent: TT_API_INTENTS.UPLOAD_GATEWAY, ...details },
      () => setup.phase.set('done'),
      () => setup.fail('ETGU200', { retry }),
      false,
      true,
    );
  }
}
