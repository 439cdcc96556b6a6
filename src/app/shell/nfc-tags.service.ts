/*
 * Turns scanned NFC tags into scene or switch actions. `listen` has to be called once to register
 * `handleTag`, which parses the first record of a tag, checks that it belongs to the application
 * and does not come too soon, and passes the action to `ShellModals`. While the write flag is set,
 * no action runs, so a tag held to the phone for writing does not trigger what it already
 * contains.
 */
import { inject, Service } from '@angular/core';
import { NfcService } from '../core/automation/nfc.service';
import { EventsService } from '../core/events.service';
import { Nfc, NfcTag, TagEvent } from '../platform/nfc/nfc';
import { TagAction } from '../nfc/nfc.modals';
import { ShellModals } from './shell.modals';

interface TagRecord {
  app?: unknown;
  sceneId?: unknown;
  switch_id?: unknown;
  room_id?: unknown;
  switch_status?: unknown;
}

/** Phones may report one tag several times, ... */
const repeatedTagMs = 500;
/** ... and the one that opened the application as long as it is held to the phone. */
const heldTagMs = 3000;

/** Runs the actions stored on the application's NFC tags. */
@Service()
export class NfcTagsService {
  private readonly nfc = inject(Nfc);
  private readonly nfcService = inject(NfcService);
  private readonly events = inject(EventsService);
  private readonly modals = inject(ShellModals);
  /**
   * One limit for all tags, not one per tag: a different tag within the waiting time is ignored
   * too. Zero lets the first one through.
   */
  private ignoredUntilMs = 0;

  listen() {
    this.nfc.onTag((event) => this.handleTag(event));
    this.nfcService.fixListeners();
  }

  private handleTag({ tag, launched = false }: TagEvent) {
    if (this.nfcService.getWriteFlag()) {
      if (!launched) this.events.publish('nfc', { eventId: 1 });
      return;
    }
    const { app, sceneId, switch_id, room_id, switch_status } = parseRecord(tag);
    if (app !== this.nfcService.getAppScheme() || Date.now() <= this.ignoredUntilMs) return;
    const runAction = (action: TagAction) => {
      // Set only when an action runs, so foreign or empty tags do not delay the next one. An
      // action at 10,000 ms blocks tags up to and including 10,500, or 13,000 if its tag opened
      // the application.
      this.ignoredUntilMs = Date.now() + (launched ? heldTagMs : repeatedTagMs);
      void this.modals.openTagAction(action);
    };
    if (isId(sceneId)) runAction({ mode: 'scene', scene_id: sceneId });
    if (isId(switch_id))
      runAction({
        mode: 'switch',
        switch_id,
        room_id: isId(room_id) ? room_id : null,
        switch_status,
      });
  }
}

/** Tags are untrusted input. */
const isId = (value: unknown): value is string => typeof value === 'string' && value !== '';

function parseRecord({ ndefMessage }: NfcTag): TagRecord {
  try {
    const bytes = new Uint8Array(ndefMessage?.[0]?.payload ?? []);
    // `Object` turns a JSON `null` into an empty object, since destructuring `null` in `handleTag`
    // would throw. A tag without a payload gives an empty text, which `JSON.parse` rejects, and so
    // ends in the `catch` as a record without fields.
    return Object(JSON.parse(new TextDecoder().decode(bytes))) as TagRecord;
  } catch {
    return {};
  }
}
