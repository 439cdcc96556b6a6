/*
 * Shows the keys of the set-top box and sends them by infrared, each press first waiting for the
 * codeset. The key rows follow the box's codeset and televisions. The television key and the link
 * below the keys lead to the television's own remote: a television is chosen if necessary, saved
 * as the paired one in the cloud and then in the home's records, and the modal closes before the
 * next page opens.
 */
import { Component, computed, DestroyRef, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { bookOutline } from 'ionicons/icons';
import { modalCloser, modalOpener } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { HomeRecords } from '../../core/homes/home-records';
import { IrSender } from '../../core/infrared/ir-sender';
import { blasterOf, keysOf } from '../../core/infrared/key-signal';
import { splitMarkedText } from '../../core/language/text-pieces';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { NavService } from '../../core/pages/nav.service';
import { DataService } from '../../core/rest/data.service';
import { successOf } from '../../core/requests';
import { ModalHeader } from '../../ui/modal-header';
import { RemoteLayout, RemoteRow } from '../../ui/remote/remote-layout';
import { createSetTopBoxKeys } from '../../ui/remote/set-top-box-keys';
import {
  Television,
  televisionPicker,
  televisionPowerToggle,
} from '../../ui/remote/television-power';
import { ChannelListPage } from './channel-list.modal';
import { SetTopBox } from './set-top-box';
import { NumPadPage } from './num-pad.modal';

/** The remote of the guide's set-top box, with a link to its television's remote. */
@Component({
  selector: 'page-remote-modal',
  imports: [IonContent, ModalHeader, RemoteLayout, TranslatePipe],
  template: `
    <ui-modal-header [title]="'RemoteModalPage.title' | translate" [result]="0" />
    <ion-content class="narrow">
      <ui-remote-layout [rows]="rows()" />
      @if (box().pairedTelevision()?.name; as name) {
        <p>
          @for (piece of pairedText(); track $index) {
            @if (piece.tag) {
              <button type="button" (click)="changeTV()">{{ name }}</button>
            } @else {
              {{ piece.text }}
            }
          }
        </p>
      }
    </ion-content>
  `,
  styles: `
    p {
      margin: var(--space-4) 0 0;
      color: var(--text-quiet);
      text-align: center;
    }
    button {
      min-height: var(--touch);
      padding: var(--space-2) var(--space-4);
      border: 2px solid var(--surface-pressed);
      border-radius: var(--radius-round);
      background: none;
      color: var(--text);
      font: var(--type-label);
      overflow-wrap: anywhere;
    }
  `,
})
export class RemoteModalPage {
  readonly box = input.required<SetTopBox>();
  private readonly ds = inject(DataService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly navCtrl = inject(NavService);
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);
  private readonly irSender = inject(IrSender);
  private readonly close = modalCloser();
  private readonly open = modalOpener();
  private readonly pickTelevision = televisionPicker();
  private readonly turnTelevision = televisionPowerToggle();

  /**
   * Splits the translated sentence at its markup; the template puts the button with the
   * television's name in place of the tagged piece.
   */
  protected readonly pairedText = () =>
    splitMarkedText(this.say.translate('RemoteModalPage.paired'));

  /** The user asked for another television: the next one they open becomes the paired one. */
  private isChangingTelevision = false;

  /**
   * Computed again when the codeset arrives, which then decides the keys that are available.
   */
  protected readonly rows = computed((): RemoteRow[] => {
    const box = this.box();
    const codeset = box.codeset();
    const keys = keysOf(codeset);
    const remote = {
      // Without a codeset all keys are enabled, and explain why nothing is sent.
      has: (key: string) => !codeset || !!keys[key],
      press: (key: string) => this.triggerIr(key),
    };
    // Without a television in the home, no action is passed for its power key.
    return createSetTopBoxKeys(remote, {
      openDigits: () => this.open({ component: NumPadPage, componentProps: { box } }),
      toggleTelevision: box.televisions().length ? () => this.triggerTV() : undefined,
      more: [
        {
          label: 'ExtraButtonsPage.title',
          glyph: 'var(--glyph-remote)',
          press: () => this.goToExtraButtons(),
        },
        {
          label: 'ChannelListPage.title',
          icon: bookOutline,
          press: () => this.open({ component: ChannelListPage, componentProps: { box } }),
        },
        {
          label: 'RemoteModalPage.television',
          shortLabel: 'RemoteKey.television',
          press: () => this.openTV(),
        },
      ],
    });
  });

  /** Returns undefined if the codeset cannot be loaded, which the user has been told. */
  private async loadRemoteControl() {
    const box = this.box();
    // The wait can also end without a codeset, after a timeout or a second failure, so the result
    // is checked below.
    await box.whenRemoteLoaded();
    const remote = box.remoteControl();
    if (!remote) this.say.alert('EpgMainPage.cannotChange', 'EpgMainPage.notify');
    return remote;
  }

  /**
   * Resolves to false without sending if there is no remote control.
   */
  private async triggerIr(key: string): Promise<boolean> {
    const remote = await this.loadRemoteControl();
    return !!remote && this.irSender.press(remote, key);
  }

  private triggerTV() {
    const box = this.box();
    return this.turnTelevision(box.televisions(), box.pairedTelevision());
  }

  private async goToExtraButtons() {
    const remote = await this.loadRemoteControl();
    if (!remote) return;
    // The page would open below this modal.
    await this.close(0);
    // `ir_app` holds the id of the set-top box's appliance, not that of the blaster.
    await this.navCtrl.push('ExtraButtonsPage', { id: remote.ir_app });
  }

  /** Opens the remote of the paired television; without one, the user chooses it first. */
  private readonly openTV = exclusiveAction(async () => {
    const paired = this.box().pairedTelevision();
    // A paired television without a blaster is treated like a missing one, so the user is asked.
    const television = paired && blasterOf(paired) ? paired : await this.chooseTelevision();
    if (television) await this.openTelevisionRemote(television);
  });

  /**
   * Asks for a television even if one is paired, unlike `openTV`.
   */
  protected readonly changeTV = exclusiveAction(async () => {
    // Stays set if the user cancels the choice or saving fails, so the next television opened,
    // even through `openTV`, is saved as the paired one.
    this.isChangingTelevision = true;
    const television = await this.chooseTelevision();
    if (television) await this.openTelevisionRemote(television);
  });

  /**
   * Undefined means that nothing was chosen or that the home has no television; callers then
   * simply stop.
   */
  private async chooseTelevision(): Promise<Television | undefined> {
    const box = this.box();
    const televisions = box.televisions();
    const chosen = box.pairedTelevision();
    if (televisions.length) return this.pickTelevision(televisions, { chosen, askAgain: true });
    this.say.alert('common.sorry', 'RemoteModalPage.none');
    return undefined;
  }

  private async openTelevisionRemote(television: Television) {
    // Opening the television that is already paired needs no request, unless the user has asked
    // for a change. Choosing another one saves it first.
    if (television._id !== this.box().pairedTelevision()?._id || this.isChangingTelevision) {
      // If saving fails, the modal stays open and the television's remote is not opened.
      if (!(await this.pairTelevision(television))) return;
      this.isChangingTelevision = false;
    }
    // The user may have closed the modal meanwhile.
    if (this.destroyRef.destroyed) return;
    // Has to finish before the push, for the same reason as in `goToExtraButtons`.
    await this.close(0);
    await this.navCtrl.push('RealRemotePage', { id: television._id });
  }

  private async pairTelevision(television: Television) {
    // Relies on a box with televisions also having an id; a box created without sources has
    // neither.
    const id = this.box().id!;
    const paired_appliance = { app_type: 'tv', appliance: television._id };
    // Turns the success and error callbacks into a single boolean to wait for.
    const isPaired = await successOf((ok, err) =>
      this.ds.postEditIrApp({ id, paired_appliance }, ok, err),
    );
    // Changed only after the cloud has accepted the pairing, so the local record does not show one
    // that was refused.
    if (isPaired) this.records.change('remotes', id, { paired_appliance });
    return isPaired;
  }
}
