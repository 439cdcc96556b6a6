/*
 * Keeps track of the settings page that is shown in place of the lock, and loads the lists of its
 * fingerprints, passcodes and keycards. Going to a kind sets the page and loads its list. Adding
 * or showing a credential opens another screen, waits for it and then loads the same list again,
 * so that changes made there appear.
 */
import { inject, Service, signal } from '@angular/core';
import { listIn, TT_API_INTENTS } from '../core/locks/lock-intents';
import { reading } from '../core/pages/reading';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { CredentialKind, ListedCredential } from './credential';
import { lockScreenOpener, LockScreen } from './lock-screens';
import { OPENED_LOCK } from './opened-lock';
import { PlatformRoad } from './platform-road';

const { LIST_FINGERPRINTS, LIST_PASSCODES, LIST_KEYCARDS } = TT_API_INTENTS;

/** Where the user is in the settings that stand in place of the lock, and the credentials that are listed there. */
@Service({ autoProvided: false })
export class LockMenus {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly lock = inject(OPENED_LOCK).lock_obj;
  private readonly open = lockScreenOpener();
  private readonly road = inject(PlatformRoad);

  /** Undefined: the lock itself is shown. */
  readonly page = signal<'home' | CredentialKind | undefined>(undefined);
  /**
   * Set back to false whenever the page changes, so it does not carry over to the next one.
   */
  readonly showsOthers = signal(false);
  /** What was listed last stays until the next answer. */
  readonly lists = {
    fingerprint: this.listOf(LIST_FINGERPRINTS, true),
    passcode: this.listOf(LIST_PASSCODES, false),
    keycard: this.listOf(LIST_KEYCARDS, true),
  };

  /** False when the lock itself is shown. */
  stepBack(): boolean {
    // Read before the page changes, because the result tells where the user was. From passcode the
    // step leads to home and returns true, from home to the lock and still true; only at the lock
    // itself is it false.
    const page = this.page();
    this.showsOthers.set(false);
    this.page.set(page && page !== 'home' ? 'home' : undefined);
    return !!page;
  }

  goTo(kind: CredentialKind) {
    this.showsOthers.set(false);
    this.page.set(kind);
    this.lists[kind].load();
  }

  async add(kind: CredentialKind) {
    const byGateway = this.road.usesGateway();
    if (kind === 'fingerprint') await this.open('addFingerprint', {});
    if (kind === 'passcode') await this.open('addPasscode', { byGateway });
    if (kind === 'keycard') await this.open('addKeycard', {});
    // Loads even if nothing was added, as the result of the screen is not looked at. If opening
    // rejects, this is skipped.
    this.lists[kind].load();
  }

  async show(kind: CredentialKind, credential: ListedCredential) {
    await this.open('credentialDetails', { kind, credential });
    this.lists[kind].load();
  }

  /**
   * The two excluded screens are opened by add and show, which hand them what they need. Of the
   * rest, only passageMode takes byGateway.
   */
  async openSettings(screen: Exclude<LockScreen, 'addPasscode' | 'credentialDetails'>) {
    const byGateway = this.road.usesGateway();
    const shown = this.showsOthers();
    if (screen === 'passageMode') await this.open(screen, { byGateway });
    else await this.open(screen, {});
    this.showsOthers.set(!shown);
  }

  /**
   * An arrow function, so it keeps its instance when passed on as a callback.
   */
  toggleOthers = () => this.showsOthers.update((shown) => !shown);

  private listOf(intent: number, overlay: boolean) {
    return reading<ListedCredential[]>((ok, err) => {
      // Read inside the callback and not once for the service, so a request names the home that is
      // current when it is made.
      const home_id = this.local.getCurrentHome() ?? '';
      this.ds.postTongTongApi(
        { intent, home_id, UDid: this.lock._id },
        (answer) => ok(listIn(answer)),
        err,
        overlay,
      );
    });
  }
}
