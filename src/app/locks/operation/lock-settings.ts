/*
 * Draws the menu of the lock's settings and passes taps on to the shared settings state. When the
 * state's page is a credential kind, that kind's list replaces the menu; otherwise the rows depend
 * on whose lock it is. An own lock gets two rows that emit the wish to turn automatic locking on
 * or off, leaving the work to the parent. Other locks get the credential lists and an expandable
 * group of further screens. The component holds no page state itself, so going back or collapsing
 * the group through the state changes what is drawn here.
 */
import { Component, computed, inject, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import {
  cardOutline,
  chevronDownOutline,
  chevronForwardOutline,
  fingerPrintOutline,
  keypadOutline,
  listOutline,
  lockClosedOutline,
  lockOpenOutline,
  settingsOutline,
  timeOutline,
  volumeHighOutline,
  wifiOutline,
} from 'ionicons/icons';
import { Row } from '../../ui/row';
import { ShownLock } from '../frame/shown-lock';
import { LockCredentials } from './lock-credentials';
import { LockSettingsState } from './lock-settings-state';
import { LockOperationState } from './lock-operation-state';

/** The lock's settings, shown in place of the lock. */
@Component({
  selector: 'locks-settings',
  imports: [IonContent, IonIcon, IonItem, IonList, LockCredentials, Row, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    @let page = state.page();
    @if (page !== 'home' && page) {
      <locks-credentials [kind]="page" />
    } @else {
      <ion-content class="narrow">
        <ion-list>
          @if (isOwn) {
            <ui-row
              opens="action"
              [icon]="icons.lockClosedOutline"
              [label]="'LockLockPage.enableAutoLock' | translate"
              (click)="autoLock.emit(true)"
            />
            <ui-row
              opens="action"
              [icon]="icons.lockOpenOutline"
              [label]="'LockLockPage.disableAutoLock' | translate"
              (click)="autoLock.emit(false)"
            />
          } @else {
            @for (row of credentialRows; track row.kind) {
              <ui-row
                opens="page"
                [icon]="row.icon"
                [label]="row.label | translate"
                (click)="state.openList(row.kind)"
              />
            }
            <!-- Ionic's own button has no aria-expanded. -->
            <button
              type="button"
              [attr.aria-expanded]="state.showsOtherSettings()"
              (click)="state.toggleOtherSettings()"
            >
              <ion-item>
                <ion-icon slot="start" aria-hidden="true" [icon]="icons.settingsOutline" />
                {{ 'LockLockPage.otherSettings' | translate }}
                <ion-icon
                  slot="end"
                  class="arrow"
                  aria-hidden="true"
                  [flipRtl]="true"
                  [icon]="
                    state.showsOtherSettings()
                      ? icons.chevronDownOutline
                      : icons.chevronForwardOutline
                  "
                />
              </ion-item>
            </button>
          }
        </ion-list>
        @if (state.showsOtherSettings()) {
          <ion-list class="inner">
            @for (row of visibleOtherSettings(); track row.screen) {
              <ui-row
                opens="page"
                [icon]="row.icon"
                [label]="row.label | translate"
                (click)="state.openSettings(row.screen)"
              />
            }
          </ion-list>
        }
      </ion-content>
    }
  `,
  styles: `
    button {
      display: block;
      width: 100%;
      padding: 0;
      background: none;
      text-align: start;

      &:is(:active, :focus-visible) ion-item {
        --background: var(--surface-pressed);
      }
    }
    .inner {
      margin-inline-start: var(--space-6);
    }
    /* Aligned with the arrows of the other rows. */
    .arrow {
      margin-inline-end: -6px;
      font-size: 20px;
      color: var(--text-quiet);
    }
  `,
})
export class LockSettings {
  /** Turns automatic locking on or off. */
  readonly autoLock = output<boolean>();
  /**
   * The template can reach only members of the class, so the imported icons it names directly are
   * exposed here. Icons of the repeated rows travel with the row data below instead.
   */
  protected readonly icons = {
    chevronDownOutline,
    chevronForwardOutline,
    lockClosedOutline,
    lockOpenOutline,
    settingsOutline,
  };
  /**
   * Injected rather than created here, so the page and the expanded group are those of whoever
   * provides the state and do not start afresh with this component.
   */
  protected readonly state = inject(LockSettingsState);
  /**
   * Compared once, when the component is created, and not a signal: the menu does not switch
   * between its two forms while it is shown.
   */
  protected readonly isOwn = inject(LockOperationState).kind === 'own';

  /**
   * The const assertion keeps each kind as a literal type, which is what lets the template pass it
   * to openList; as a plain string it would not fit CredentialKind. The kind also serves as the
   * tracking key of the loop, so it has to stay unique.
   */
  protected readonly credentialRows = [
    { kind: 'fingerprint', icon: fingerPrintOutline, label: 'LockLockPage.fingerprints' },
    { kind: 'passcode', icon: keypadOutline, label: 'LockLockPage.passcodes' },
    { kind: 'keycard', icon: cardOutline, label: 'LockLockPage.keyCards' },
  ] as const;
  /**
   * Each screen name goes to openSettings as it stands, so a new row needs a name that the state
   * accepts there: one from the screen table other than addPasscode and credentialDetails. The
   * order here is the order on the page.
   */
  private readonly otherSettings = [
    { screen: 'autoLockTime', icon: lockClosedOutline, label: 'LockLockPage.setAutoLockTime' },
    { screen: 'calibrateLock', icon: timeOutline, label: 'LockLockPage.calibrateLock' },
    { screen: 'operations', icon: listOutline, label: 'LockLockPage.operationHistory' },
    { screen: 'lockSound', icon: volumeHighOutline, label: 'LockLockPage.lockSound' },
    { screen: 'passageMode', icon: volumeHighOutline, label: 'LockLockPage.passagemode' },
    { screen: 'remoteUnlock', icon: wifiOutline, label: 'LockLockPage.remoteunlock' },
  ] as const;
  private readonly hasGateway = inject(ShownLock).hasGateway;
  /**
   * Recomputed when the gateway signal changes, so the remote unlock row comes and goes while the
   * group is open. With a gateway all six rows are shown, without one the first five.
   */
  protected readonly visibleOtherSettings = computed(() =>
    this.otherSettings.filter(({ screen }) => screen !== 'remoteUnlock' || this.hasGateway()),
  );
}
