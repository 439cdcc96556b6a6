import { Service } from '@angular/core';
import { notAvailable } from '../core/dialogs/not-available';

/** Opens the screens of voice assistants and quick actions. */
@Service()
export class VoiceModals {
  private readonly notAvailable = notAvailable();

  /** Asks for the action first, then waits for a tag to write it on. */
  writeTag = (_written: {
    mode: 'switch';
    switch_id: string;
    room_id: string | undefined;
    writeFlag: true;
  }) => this.notAvailable();
}
