import { inject, Service } from '@angular/core';
import { NfcService } from '../core/brand/nfc.service';
import { EventsService } from '../core/events.service';
import { Nfc, NfcTag } from '../platform/nfc/nfc';
import { ShellModals } from './shell.modals';

interface TagRecord {
  app?: string;
  sceneId?: string;
  switch_id?: string;
  room_id?: string;
  switch_status?: number;
}

/** The phone may report one tag several times. */
const sameTagMs = 500;

/** Does what the application's own NFC tags ask for. */
@Service()
export class NfcTagsService {
  private readonly nfc = inject(Nfc);
  private readonly own = inject(NfcService);
  private readonly events = inject(EventsService);
  private readonly modals = inject(ShellModals);
  private lastTriggeredAt = 0;

  listen() {
    this.nfc.onTag(({ tag }) => this.trigger(tag));
    this.fixListeners();
  }

  /** Reading may have become possible since the application was last seen. */
  fixListeners() {
    this.nfc.read().catch((error: unknown) => console.info('No tags are read', error));
  }

  private trigger(tag: NfcTag) {
    if (this.own.getWriteFlag()) {
      this.events.publish('nfc', { eventId: 1 });
      return;
    }
    const { app, sceneId, switch_id, room_id, switch_status } = recordOn(tag);
    const soon = Date.now() - this.lastTriggeredAt <= sameTagMs;
    if (app !== this.own.getAppScheme() || soon) return;
    if (sceneId || switch_id) this.lastTriggeredAt = Date.now();
    if (sceneId) this.modals.openTagAction({ mode: 'scene', scene_id: sceneId });
    if (switch_id)
      this.modals.openTagAction({
        mode: 'switch',
        switch_id,
        room_id: room_id ?? '',
        switch_status: switch_status ?? 0,
      });
  }
}

function recordOn({ ndefMessage }: NfcTag): TagRecord {
  try {
    const bytes = new Uint8Array(ndefMessage?.[0]?.payload ?? []);
    return Object(JSON.parse(new TextDecoder().decode(bytes))) as TagRecord;
  } catch {
    return {};
  }
}
