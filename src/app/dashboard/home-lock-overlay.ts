/*
 * Offers locking through a floating button and unlocking through a button on a full-size overlay.
 * Locking asks for confirmation first, unlocking is sent at once; both end in triggerLockUnlock,
 * which sends the request and passes the new mode to HomesState. The overlay stays in the page
 * while unlocked, hidden and inert, so that its two halves can slide in and out. On unlocking, its
 * visibility ends 0.5s late, which is as long as the halves take to slide away.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { homeLockWarnings } from '../core/devices/home-lock-warnings';
import { HomesState } from '../core/homes/homes-state';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { DataService } from '../core/rest/data.service';
import { FloatingButton } from '../ui/floating-button';
import { lockClosed } from '../ui/startup-icons';
import { DashboardState } from './dashboard-state';

/**
 * The button that locks the home, and the overlay that covers the dashboard while the home is
 * locked; the overlay's button unlocks it.
 */
@Component({
  selector: 'home-lock-overlay',
  imports: [FloatingButton, IonIcon, TranslatePipe],
  template: `
    @if (state.isOnline() && state.hasSwitches() && !state.isLocked()) {
      <ui-floating-button
        [icon]="lockIcon"
        [label]="'HomePage.lock' | translate"
        (click)="lockHome()"
      />
    }
    <section [class.locked]="state.isLocked()" [inert]="!state.isLocked()">
      <div></div>
      <div></div>
      <button
        type="button"
        [attr.aria-label]="'HomePage.unlock' | translate"
        (click)="triggerLockUnlock(false)"
      >
        <ion-icon aria-hidden="true" [icon]="lockIcon" />
      </button>
      @if (warnings.hasDoorLock()) {
        <p>{{ 'HomeLockWarnings.doors' | translate }}</p>
      }
    </section>
  `,
  styles: `
    :host {
      inset: 0;
      pointer-events: none;
    }
    ui-floating-button,
    .locked {
      pointer-events: auto;
    }
    section {
      position: absolute;
      z-index: 5;
      inset: 0;
      display: grid;
      grid-template-rows: 1fr 1fr;
      overflow: hidden;
      visibility: hidden;
      transition: visibility 0s 0.5s;
    }
    div {
      background: var(--item-bg);
      transition: translate 0.5s var(--ease);

      &:first-child {
        border-bottom: 4px solid var(--body-bg);
        translate: 0 -101%;
      }
      &:nth-child(2) {
        translate: 0 101%;
      }
    }
    button {
      position: absolute;
      inset: 0;
      display: grid;
      place-items: center;
      width: 132px;
      height: 132px;
      margin: auto;
      border: 8px solid var(--body-bg);
      border-radius: 50%;
      background: var(--action);
      color: var(--action-text);
      font-size: 52px;
    }
    p {
      position: absolute;
      inset: calc(50% + 82px) 0 auto;
      margin: 0;
      padding: 0 var(--space-4);
      text-align: center;
    }
    button,
    p {
      opacity: 0;
      transition: opacity 0.3s;
    }
    .locked {
      visibility: visible;
      transition: none;

      div {
        translate: none;
        transition-duration: 1s;
      }
      button,
      p {
        opacity: 1;
        transition-delay: 0.5s;
      }
    }
    @media (prefers-reduced-motion: reduce) {
      section,
      div,
      button,
      p {
        transition: none !important;
      }
    }
  `,
})
export class HomeLockOverlay {
  protected readonly state = inject(DashboardState);
  protected readonly lockIcon = lockClosed;
  /**
   * Used in two places: the question before locking lists the warnings found at that moment, and
   * the overlay mentions the doors if there is a door lock.
   */
  protected readonly warnings = homeLockWarnings();

  private readonly confirm = confirmDialog();
  /**
   * Shared by locking and unlocking, so both directions go through the same request object.
   */
  private readonly lockRequest = exclusiveRequest();
  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);

  /**
   * Sends nothing unless the user confirms. The unlock button of the overlay does not pass through
   * here.
   */
  protected async lockHome() {
    // Another home may become the current one while the question is open.
    const homeId = this.state.records.home();
    const isConfirmed = await this.confirm({
      head: 'HomePage.lockHome',
      text: 'HomePage.lockHomeText',
      notes: this.warnings.findWarnings(),
      ok: 'HomePage.lock',
      expires: true,
    });
    // Passes the home that the question was about. Without it the default parameter would pick the
    // home that is current after the answer.
    if (isConfirmed) this.triggerLockUnlock(true, homeId);
  }

  /**
   * True locks, false unlocks. The default for the home is evaluated at each call, so the unlock
   * button acts on the home that is current when it is tapped. The parameter is spelled like the
   * field of the request body.
   */
  protected triggerLockUnlock(mode: boolean, home_id = this.state.records.home()) {
    // The second callback uses the id that was sent, so a switch to another home in the meantime
    // can't mark the wrong one.
    this.lockRequest.send(
      (ok, err) => this.ds.postTriggerLockHome({ home_id, mode }, ok, err),
      () => this.homes.setAwayMode(home_id, mode),
    );
  }
}
