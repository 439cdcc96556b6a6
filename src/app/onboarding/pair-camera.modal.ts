import { Component, DestroyRef, inject, input, signal, OnInit } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { sync } from 'ionicons/icons';
import { TyService } from '../core/cameras/ty.service';
import { leftPlatformReset } from '../core/devices/left-platform';
import { WifiPasswords } from '../core/devices/wifi-passwords';
import { DeviceExistsReply, DeviceType } from '../core/model/device-type';
import { DataService } from '../core/rest/data.service';
import { answerOf } from '../core/requests';
import { PairedCamera } from '../platform/camera-vendor-sdk/camera-vendor-sdk';
import { ActionButton } from '../ui/action-button';
import { QrCode } from '../ui/qr-code';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupIcon } from '../ui/setup/setup-icon';
import { SetupStep } from '../ui/setup/setup-step';
import { SetupView } from '../ui/setup/setup-view';
import { deviceCreator } from './device-creator';

const progress = { pairing: 20, code: 50, adding: 75, failed: -100 };

/**
 * Pairs a third-party camera, which reads the Wi-Fi's password from a QR code, and registers it.
 */
@Component({
  selector: 'page-pair-camera',
  imports: [ActionButton, QrCode, SetupFrame, SetupIcon, SetupView, TranslatePipe],
  template: `
    @let current = phase();
    <ui-setup-frame
      [step]="step"
      [title]="'FlashModeTwoPage.title' | translate"
      [back]="current !== 'adding'"
      [cancel]="current !== 'adding'"
      [progress]="progress[current]"
      [nextLabel]="current === 'code' ? ('FlashModeTwoPage.heardPrompt' | translate) : ''"
      (next)="phase.set('pairing')"
    >
      @switch (current) {
        @case ('code') {
          <ui-setup-view
            [heading]="'FlashModeTwoPage.scanCode' | translate"
            [text]="'FlashModeTwoPage.scanCodeText' | translate"
          >
            <ui-qr-code
              drawing
              [text]="qrContent()"
              [ariaLabel]="'FlashModeTwoPage.code' | translate"
            />
          </ui-setup-view>
        }
        @case ('failed') {
          <ui-setup-view
            illustration="failed"
            [heading]="'FlashModeTwoPage.failed' | translate"
            [text]="errMsg() && (errMsg() | translate)"
          >
            <ui-action-button
              [label]="'FlashModeTwoPage.goBack' | translate"
              (click)="step.closeAll()"
            />
          </ui-setup-view>
        }
        @default {
          <ui-setup-view [heading]="'FlashModeTwoPage.confirming' | translate">
            <ui-setup-icon drawing [icon]="sync" />
          </ui-setup-view>
        }
      }
    </ui-setup-frame>
  `,
  styles: `
    ui-action-button {
      margin-top: var(--space-6);
    }
  `,
})
export class PairCameraPage implements OnInit {
  readonly network = input.required<{ ssid: string; password: string }>();
  protected readonly step = new SetupStep();
  protected readonly sync = sync;
  protected readonly progress = progress;
  protected readonly phase = signal<keyof typeof progress>('pairing');
  protected readonly qrContent = signal('');
  /** Translation key, or the vendor's own message. */
  protected readonly errMsg = signal('');
  private readonly createRecord = deviceCreator();
  private readonly ds = inject(DataService);
  private readonly passwords = inject(WifiPasswords);
  private readonly resetLeftPlatform = leftPlatformReset();
  private readonly ty = inject(TyService);
  private isClosed = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.isClosed = true;
      if (this.qrContent())
        this.ty
          .stopCameraConfig()
          .catch((error: unknown) => console.info('The pairing was not stopped', error));
    });
  }

  async ngOnInit() {
    const { ssid, password: pass } = this.network();
    const showCode = (code: string) => {
      this.qrContent.set(code);
      this.phase.set('code');
    };
    try {
      const camera = await this.ty.smartCameraConfig({ ssid, pass }, showCode);
      this.passwords.save(ssid, pass);
      // The camera joined after the user had left.
      if (this.isClosed) await this.removeFromPlatform(camera);
      else await this.addToHome(camera);
    } catch (error) {
      this.fail(error instanceof Error ? error.message : '');
    }
  }

  /** A camera that the cloud refuses is also removed from its vendor's account. */
  private async addToHome(camera: PairedCamera) {
    this.phase.set('adding');
    const existing = await this.findExisting(camera.mac);
    const type = existing?.meta?.device_Type;
    const created = type && (await this.createDevice(camera));
    if (created) return this.goToCreateSboard2(camera, type, created);
    await this.removeFromPlatform(camera);
    this.fail(existing && !type ? 'FlashModeTwoPage.notRegistered' : 'FlashModeTwoPage.notOnCloud');
  }

  private findExisting = (device_id: string) =>
    answerOf<DeviceExistsReply>((ok, err) =>
      this.ds.postCheckExistingDevice({ device_id, homeId: this.step.homeId }, ok, err),
    );

  private async createDevice({ mac: device, deviceName: name, deviceId: ty_dev_id }: PairedCamera) {
    const meta = { ty_dev_id, ty_home_id: await this.ty.getTyHomeId() };
    const record = { device, home: this.step.homeId, name, meta };
    const creation = await this.createRecord(record);
    if (!('device' in creation)) return undefined;
    this.resetLeftPlatform(device);
    return { UDid: creation.device._id, meta };
  }

  private removeFromPlatform = ({ deviceId }: PairedCamera) =>
    this.ty
      .removeDevice(deviceId)
      .catch((error: unknown) => console.info("The camera stays in its vendor's account", error));

  private fail(message: string) {
    this.errMsg.set(message);
    this.phase.set('failed');
  }

  private async goToCreateSboard2(
    { mac: device, deviceName: device_name }: PairedCamera,
    type: DeviceType,
    added: { UDid: string; meta: { ty_dev_id: string; ty_home_id: string } },
  ) {
    const { Createsboard2Page } = await import('./createsboard2.modal');
    const camera = { device, device_name, type, blink_not_supported: true, ...added };
    await this.step.openNext(Createsboard2Page, {
      devices: [camera],
      flash_mode: true,
      can_go_back: false,
    });
  }
}
