import { inject, Service } from '@angular/core';
import { NfcService } from '../core/automation/nfc.service';
import { EventsService } from '../core/events.service';
import { Nfc, NfcTag } from '../platform/nfc/nfc';
import { TagAction } from '../nfc/nfc.modals';
import { ShellModals } from './shell.modals';

interface TagRecord {
  app?: unknown;
  sceneId?: unknown;
  switch_id?: unknown;
  room_id?: unknown;
  switch_status?: unknown;
}

/** The phone may report one tag several times. */
const repeatedTagMs = 500;

/** Does what the application's own NFC tags ask for. */
@Service()
export class NfcTagsService {
  private readonly nfc = inject(Nfc);
  private readonly nfcService = inject(NfcService);
  private readonly events = inject(EventsService);
  private readonly modals = inject(ShellModals);
  private lastTriggeredAt = 0;

  listen() {
    this.nfc.onTag(({ tag }) => this.handleTag(tag));
    this.nfcService.fixListeners();
  }

  private handleTag(tag: NfcTag) {
    if (this.nfcService.getWriteFlag()) {
      this.events.publish('nfc', { eventId: 1 });
      return;
    }
    const { app, sceneId, switch_id, room_id, switch_status } = parseRecord(tag);
    const isRepeated = Date.now() - this.lastTriggeredAt <= repeatedTagMs;
    if (app !== this.nfcService.getAppScheme() || isRepeated) return;
    const act = (action: TagAction) => {
      this.lastTriggeredAt = Date.now();
      void this.modals.openTagAction(action);
    };
    if (isId(sceneId)) act({ mode: 'scene', scene_id: sceneId });
    if (isId(switch_id))
      act({ mode: 'switch', switch_id, room_id: isId(room_id) ? room_id : null, switch_status });
  }
}

/** Anybody can write a tag. */
const isId = (value: unknown): value is string => typeof value === 'string' && value !== '';

function parseRecord({ ndefMessage }: NfcTag): TagRecord {
  try {
    const bytes = new Uint8Array(ndefMessage?.[0]?.payload ?? []);
    return Object(JSON.parse(new TextDecoder().decode(bytes))) as TagRecord;
  } catch {
    return {};
  }
}
