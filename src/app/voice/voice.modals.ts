import { Service } from '@angular/core';
import { notAvailable } from '../core/dialogs/not-available';

/** Opens the screens of voice assistants and quick actions. */
@Service()
export class VoiceModals {
  private readonly notAvailable = notAvailable();

  /** Waits for a tag to write a scene on, or what a switch shall do, which it asks first. */
  writeTag = (
    _written:
      | { mode: 'switch'; switch_id: string; room_id: string | undefined; writeFlag: true }
      | { mode: 'scene'; scene_id: string; writeFlag: true },
  ) => this.notAvailable();
}
