/*
 * Lets the user choose one of the home's dongles and then follows its pairing with the lock. The
 * page parameter leads to the lock's record, and the loaded devices whose type is a key of
 * `AppConstants.DONGLES` form the choices. `next` hands both records to `DonglePairing`, and from
 * then on the phase of that service decides whether the template shows the choice, a step in
 * progress, the end or a failure. Leaving the page calls `leave` on the same service.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { bluetooth, cloudUpload, hardwareChip, key, link } from 'ionicons/icons';
import { AppConstants } from '../../core/brand/app-constants';
import { deviceName } from '../../core/utils/devices';
import { homeRecords } from '../../core/homes/home-records';
import { shownRecord } from '../../core/homes/shown-record';
import { pageParams } from '../../core/pages/page-params';
import { ActionButton } from '../../ui/action-button';
import { EmptyState } from '../../ui/empty-state';
import { PageFooter } from '../../ui/page-footer';
import { restoreFocusOnViewChange } from '../../ui/restore-focus-on-view-change';
import { PageHeader } from '../../ui/page-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { Select } from '../../ui/select';
import { SetupIcon } from '../../ui/setup/setup-icon';
import { SetupView } from '../../ui/setup/setup-view';
import { DonglePairing, PairingPhase } from './dongle-pairing';

/**
 * Declaration merging adds this page to the shared parameter types, under the same name that
 * `pageParams` and `shownRecord` are given below.
 */
declare module '../../core/pages/page-params-types' {
  interface PageParams {
    /** `_id` of the lock's record. */
    PairLockPage: { id: string };
  }
}

/**
 * The `Record` type makes the compiler demand an entry for each phase in progress. The choice, the
 * end and the failure have their own cases in the template, so the lookup in its default case
 * never needs them.
 */
const phases: Record<PairingPhase, { text: string; icon: string }> = {
  connecting: { text: 'PairLockPage.connecting', icon: bluetooth },
  session: { text: 'PairLockPage.establishingSession', icon: key },
  key: { text: 'PairLockPage.pairingNow', icon: link },
  dongle: { text: 'PairLockPage.waitingForConfirmation', icon: hardwareChip },
  recording: { text: 'PairLockPage.confirming', icon: cloudUpload },
};

/** Pairs a lock with a dongle, which can then operate it remotely. */
@Component({
  selector: 'page-pair-lock',
  imports: [
    ActionButton,
    EmptyState,
    PageFooter,
    IonContent,
    IonList,
    IonListHeader,
    PageHeader,
    DataStatusRow,
    Select,
    SetupIcon,
    SetupView,
    TranslatePipe,
  ],
  providers: [DonglePairing],
  host: { '(ionViewDidLeave)': 'pairing.leave()' },
  template: `
    <ui-page-header backTo="/app/settings" [title]="'PairLockPage.title' | translate" />
    @let phase = pairing.phase();
    <ion-content class="narrow">
      @switch (phase) {
        @case ('choice') {
          @if (dongles()?.length === 0) {
            <ui-empty-state [heading]="'PairLockPage.noSmartDongles' | translate" />
          } @else {
            <ion-list>
              <ion-list-header>{{ 'PairLockPage.selectDongle' | translate }}</ion-list-header>
              @if (dongles()) {
                <ui-select
                  [label]="'PairLockPage.dongleToPair' | translate"
                  [choices]="choices()"
                  [value]="selectedId()"
                  [disabled]="pairing.isTesting()"
                  (chosen)="selectedId.set($event)"
                />
              } @else {
                <ui-data-status-row [data]="records.devices" />
              }
            </ion-list>
            @if (pairing.isTesting()) {
              <p class="quiet" role="status">{{ 'PairLockPage.tryingToContact' | translate }}</p>
            }
          }
        }
        @case ('done') {
          <ui-setup-view
            illustration="done"
            [heading]="'PairLockPage.pairingDone' | translate"
            [text]="'PairLockPage.canGoBack' | translate"
          />
        }
        @case ('failed') {
          @let failure = pairing.err_obj();
          <ui-setup-view
            illustration="failed"
            [heading]="failure.head"
            [text]="failure.message"
            [errorCode]="failure.code"
          />
        }
        @default {
          @let current = phases[phase];
          <ui-setup-view [heading]="current.text | translate">
            <ui-setup-icon drawing [icon]="current.icon" />
          </ui-setup-view>
        }
      }
    </ion-content>
    @if (phase === 'choice' && dongles()?.length) {
      <ui-page-footer>
        <ui-action-button
          [label]="'common.next' | translate"
          [disabled]="!dongle()"
          [busy]="pairing.isTesting()"
          (click)="next()"
        />
      </ui-page-footer>
    } @else if (phase === 'failed') {
      <ui-page-footer>
        <ui-action-button [label]="'PairLockPage.goBack' | translate" (click)="pairing.stop()" />
      </ui-page-footer>
    }
  `,
  styles: `
    p {
      margin: var(--space-4);
      text-align: center;
    }
  `,
})
export class PairLockPage {
  /**
   * Comes from the component's own `providers`, so each opened page has a pairing state of its
   * own.
   */
  protected readonly pairing = inject(DonglePairing);
  /**
   * Templates can't reach constants of the module, so the component has to hold this one.
   */
  protected readonly phases = phases;
  private readonly params = pageParams('PairLockPage');
  /**
   * The id is undefined while the page has no parameters, which is one reason why `next` checks
   * the record before it uses it.
   */
  private readonly lock = shownRecord('PairLockPage', 'devices', () => this.params()?.id);
  /**
   * While the devices have no value, `dongles` is undefined and the template shows their status
   * row. A loaded home without a dongle gives an empty list instead, for which the template shows
   * the empty state.
   */
  protected readonly records = homeRecords(['devices'], 60_000);

  /** Undefined until the home's devices are loaded. */
  protected readonly dongles = computed(
    () =>
      this.records.devices.value() &&
      [...this.records.index().devices.values()].filter(
        ({ device_info }) => (device_info?.dev_type ?? '') in AppConstants.DONGLES,
      ),
  );
  /**
   * The select returns the `_id` and not the label, so dongles of the same name remain distinct.
   */
  protected readonly choices = computed(
    () => this.dongles()?.map((one) => ({ label: deviceName(one), value: one._id })) ?? [],
  );
  /** `_id` of the dongle's record. */
  protected readonly selectedId = signal<string | undefined>(undefined);
  /**
   * Searches the current list again whenever it changes. If the chosen dongle is missing after a
   * reload, this becomes undefined and disables the button, even though `selectedId` still holds
   * the old id.
   */
  protected readonly dongle = computed(() =>
    this.dongles()?.find(({ _id }) => _id === this.selectedId()),
  );

  constructor() {
    restoreFocusOnViewChange();
  }

  /**
   * The button is disabled without a dongle but doesn't look at the lock, so both records are
   * checked here. If one is missing, nothing starts.
   */
  protected next() {
    const lock = this.lock();
    const dongle = this.dongle();
    // The result isn't awaited here; the template learns of the progress through `isTesting` and
    // `phase`.
    if (lock && dongle) this.pairing.testConnection(lock, dongle);
  }
}
