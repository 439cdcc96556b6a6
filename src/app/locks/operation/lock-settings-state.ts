/*
 * Keeps which settings page is open, whether the group of other settings is expanded, and the
 * three credential lists of the shown lock. Opening a list sets the page and loads its entries;
 * the screen actions wait for their modal to close and then refresh the list or collapse the
 * group. An app event about changed credentials reloads the list in view.
 */
import { inject, Service, signal } from '@angular/core';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { cloudData } from '../../core/pages/cloud-data';
import { onAppEvent } from '../../core/pages/on-app-event';
import { CredentialKind, ListedCredential } from '../credentials/credential';
import { CredentialLists } from '../credentials/credential-lists';
import { lockScreenOpener, LockScreen } from './lock-screens';
import { ShownLock } from '../frame/shown-lock';
import { ThirdPartyLockChannel } from './third-party-lock-channel';

/** Navigation within the lock's settings, and its credential lists. */
@Service({ autoProvided: false })
export class LockSettingsState {
  private readonly credentials = inject(CredentialLists);
  private readonly lock = inject(ShownLock);
  private readonly openScreen = lockScreenOpener();
  private readonly channel = inject(ThirdPartyLockChannel);

  /** Undefined while the lock itself is shown. */
  readonly page = signal<'home' | CredentialKind | undefined>(undefined);
  readonly showsOtherSettings = signal(false);
  /** Previous entries stay visible until the next response. */
  readonly lists = {
    fingerprint: this.createList('fingerprint', true),
    passcode: this.createList('passcode', false),
    keycard: this.createList('keycard', true),
  };

  constructor() {
    onAppEvent('credentials-changed', () => {
      const page = this.page();
      // Only the open list is reloaded; the other ones need nothing here, since openList loads a
      // list whenever it is entered.
      if (page && page !== 'home') this.lists[page].load();
    });
  }

  /** Returns false if the lock itself is shown. */
  goBack(): boolean {
    const page = this.page();
    this.showsOtherSettings.set(false);
    // Goes up one level per call: from 'passcode' to 'home', and from 'home' to undefined, both
    // returning true. A further call changes nothing and returns false.
    this.page.set(page && page !== 'home' ? 'home' : undefined);
    return !!page;
  }

  openList(kind: CredentialKind) {
    this.showsOtherSettings.set(false);
    this.page.set(kind);
    this.lists[kind].load();
  }

  // A double tap must not change the page behind the screen.
  readonly addCredential = exclusiveAction(async (kind: CredentialKind) => {
    const byGateway = this.channel.usesGateway();
    if (kind === 'fingerprint') await this.openScreen('addFingerprint', {});
    if (kind === 'passcode') await this.openScreen('addPasscode', { byGateway });
    if (kind === 'keycard') await this.openScreen('addKeycard', {});
    // Runs after the modal has closed, however it was closed, so the list is requested again even
    // if nothing was added.
    this.reloadList(kind);
  });

  readonly openCredential = exclusiveAction(
    async (kind: CredentialKind, credential: ListedCredential) => {
      await this.openScreen('credentialDetails', { kind, credential });
      this.reloadList(kind);
    },
  );

  readonly openSettings = exclusiveAction(
    async (screen: Exclude<LockScreen, 'addPasscode' | 'credentialDetails'>) => {
      const byGateway = this.channel.usesGateway();
      // Passage mode is the one screen allowed here that takes an input, hence the separate
      // branch. The parameter type excludes the other two that need inputs.
      if (screen === 'passageMode') await this.openScreen(screen, { byGateway });
      else await this.openScreen(screen, {});
      // The rows that lead here are visible while the group is expanded, so this toggle collapses
      // it once the screen has closed.
      this.toggleOtherSettings();
    },
  );

  toggleOtherSettings = () => this.showsOtherSettings.update((shown) => !shown);

  /** Not if the screen has closed because the lock is gone. */
  private reloadList(kind: CredentialKind) {
    if (!this.lock.goneReason()) this.lists[kind].load();
  }

  private createList(kind: CredentialKind, showsLoader: boolean) {
    // The lock's id is read inside the callback, when a request is made, not when the lists are
    // created.
    return cloudData<ListedCredential[]>((ok, err) =>
      this.credentials.load(this.lock.record()._id, kind, ok, err, showsLoader),
    );
  }
}
