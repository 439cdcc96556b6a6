import { inject, Service, signal } from '@angular/core';
import { exclusiveAction } from '../../core/pages/attempts';
import { cloudData } from '../../core/pages/cloud-data';
import { onAppEvent } from '../../core/pages/on-app-event';
import { CredentialKind, ListedCredential } from '../credentials/credential';
import { CredentialLists } from '../credentials/credential-lists';
import { lockScreenOpener, LockScreen } from './lock-screens';
import { ShownLock } from '../frame/shown-lock';
import { OutsideRoad } from './outside-road';

/** Where the user is in the settings that stand in place of the lock, and the credentials that are listed there. */
@Service({ autoProvided: false })
export class LockMenus {
  private readonly credentials = inject(CredentialLists);
  private readonly lock = inject(ShownLock);
  private readonly open = lockScreenOpener();
  private readonly road = inject(OutsideRoad);

  /** Undefined: the lock itself is shown. */
  readonly page = signal<'home' | CredentialKind | undefined>(undefined);
  readonly showsOthers = signal(false);
  /** What was listed last stays until the next answer. */
  readonly lists = {
    fingerprint: this.listOf('fingerprint', true),
    passcode: this.listOf('passcode', false),
    keycard: this.listOf('keycard', true),
  };

  constructor() {
    onAppEvent('credentials-changed', () => {
      const page = this.page();
      if (page && page !== 'home') this.lists[page].load();
    });
  }

  /** False when the lock itself is shown. */
  stepBack(): boolean {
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

  // The second of two taps opens nothing, and so must not change what stands behind the screen.
  readonly add = exclusiveAction(async (kind: CredentialKind) => {
    const byGateway = this.road.usesGateway();
    if (kind === 'fingerprint') await this.open('addFingerprint', {});
    if (kind === 'passcode') await this.open('addPasscode', { byGateway });
    if (kind === 'keycard') await this.open('addKeycard', {});
    this.readAgain(kind);
  });

  readonly show = exclusiveAction(async (kind: CredentialKind, credential: ListedCredential) => {
    await this.open('credentialDetails', { kind, credential });
    this.readAgain(kind);
  });

  readonly openSettings = exclusiveAction(
    async (screen: Exclude<LockScreen, 'addPasscode' | 'credentialDetails'>) => {
      const byGateway = this.road.usesGateway();
      if (screen === 'passageMode') await this.open(screen, { byGateway });
      else await this.open(screen, {});
      this.toggleOthers();
    },
  );

  toggleOthers = () => this.showsOthers.update((shown) => !shown);

  /** Unless the screen has closed because the lock is gone. */
  private readAgain(kind: CredentialKind) {
    if (!this.lock.goneReason()) this.lists[kind].load();
  }

  private listOf(kind: CredentialKind, showsLoader: boolean) {
    return cloudData<ListedCredential[]>((ok, err) =>
      this.credentials.load(this.lock.record()._id, kind, ok, err, showsLoader),
    );
  }
}
