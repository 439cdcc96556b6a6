import { inject, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { Camera } from '../core/model/camera';
import { Tcp } from '../platform/tcp/tcp';
import { VideoPlayer } from '../platform/video-player/video-player';
import { SetupStep } from '../ui/setup/setup-step';
import { pingCamera } from './stream-address';
import { CAMERA_TYPES } from './supported-cameras';

/** Plays camera streams, and opens the setup of cameras. */
@Service()
export class CamerasModals {
  private readonly tcp = inject(Tcp);
  private readonly player = inject(VideoPlayer);
  private readonly say = inject(Say);

  /** Opens the setup of a camera that is not in the cloud's list of device types. */
  async addCamera(from: SetupStep) {
    const { ConfigCameraPage } = await import('./config-camera.modal');
    await from.openNext(ConfigCameraPage);
  }

  /** Resolves to true when the stream has opened, or to false after the user was told why not. */
  async goToCamera(camera: Camera): Promise<boolean> {
    if (camera.camera_type !== CAMERA_TYPES.URL_BASED)
      return this.showError('common.error', 'CameraStream.unknownType');
    if (!this.player.isAvailable) return this.showError('common.error', 'NoPlugin.streams');
    const showUnreachable = (text: string) => this.showError('common.unableToCommunicate', text);
    let address: string | undefined;
    try {
      address = await pingCamera(camera, (host, port) => this.tcp.canConnect(host, port));
    } catch (reason) {
      return showUnreachable(reason as string);
    }
    if (!address) return showUnreachable('common.unableToCommunicateCam');
    try {
      await this.player.play(address);
      return true;
    } catch {
      // The player's error may contain the URL with the camera's password.
      console.info('The camera stream did not open');
      return this.showError('common.error', 'CameraStream.notOpened');
    }
  }

  private showError(head: string, text: string): false {
    this.say.alert(head, text);
    return false;
  }
}
