/*
 * Writes a tag or carries out a scanned one, depending on `writeFlag`. To write, `checkNfc`
 * prepares the phone, `chooseAction` asks what a switch shall do, and the 'nfc' event then starts
 * `writeTag`. To execute, `playScene` or `triggerSwitch` sends the command as soon as the screen
 * is initialised. The methods report their progress through the `step` signal, which the template
 * draws, while `isOpen` and `isWritten` decide what late callbacks and the closing of the screen
 * may still do.
 */
import { Component, inject, input, OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmark, close, radioOutline } from 'ionicons/icons';
import { NfcService, TagContent } from '../core/automation/nfc.service';
import { QuickSwitch } from '../core/devices/quick-switch';
import { turnCommand } from '../core/devices/switch-command';
import { AlertService } from '../core/dialogs/alert.service';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { HttpErrorObject, hasResponse } from '../core/model/http-error';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { undefinedOnTimeout } from '../core/pages/undefined-on-timeout';
import { onAppEvent } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { PageFooter } from '../ui/page-footer';
import { PageHeader } from '../ui/page-header';
import { pickFromActionSheet } from '../ui/prompts/pick-from-action-sheet';
import { Row } from '../ui/row';
import { SetupIcon } from '../ui/setup/setup-icon';
import { SetupView } from '../ui/setup/setup-view';
import { taggedSwitchFinder } from './tagged-switch-finder';

/**
 * What the screen shows at one moment: `state` selects the icon and its status, and `text` is a
 * translation key, not the translated text.
 */
interface Step {
  /** "choose": the user still has to choose what the switch does. */
  state: 'busy' | 'choose' | 'done' | 'failed';
  text: string;
  /**
   * Shows the button that starts again with `checkNfc`; if left out, there is no button.
   */
  canRetry?: boolean;
}

/** Prevents the phone from executing the tag that it has just written. */
const ignoreWrittenTagMs = 1000;

/** Writes an NFC tag for a scene or a switch, or executes a scanned one. */
@Component({
  selector: 'page-nfc-screen',
  imports: [
    ActionButton,
    PageFooter,
    IonContent,
    IonList,
    PageHeader,
    Row,
    SetupIcon,
    SetupView,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'NFCScreenPage.title' | translate" [back]="false" />
    <ion-content class="narrow">
      @let current = step();
      <ui-setup-view [heading]="current.text | translate">
        <ui-setup-icon
          drawing
          [icon]="icons[current.state]"
          [status]="current.state === 'choose' ? 'idle' : current.state"
        />
        @if (current.state === 'choose') {
          <ion-list>
            <ui-row
              opens="page"
              lines="none"
              [label]="'NFCScreenPage.switchAction' | translate"
              (click)="chooseAction()"
            />
          </ion-list>
        }
        @if (current.canRetry) {
          <ui-action-button [label]="'NFCScreenPage.tryAgain' | translate" (click)="checkNfc()" />
        }
      </ui-setup-view>
    </ion-content>
    <ui-page-footer>
      <ui-action-button
        kind="secondary"
        [label]="'NFCScreenPage.close' | translate"
        (click)="close()"
      />
    </ui-page-footer>
  `,
  styles: `
    ion-list {
      margin-top: var(--space-6);
      text-align: start;
    }
    ui-setup-view ui-action-button {
      margin-top: var(--space-6);
    }
  `,
})
export class NFCScreenPage implements OnInit {
  /**
   * Tested only against `nfc.SCENE`, so any other value takes the path of a switch.
   */
  readonly mode = input<'scene' | 'switch'>('scene');
  /** Whether to write a tag; otherwise a scanned tag is executed. */
  readonly writeFlag = input(false);
  /**
   * Only the id that belongs to `mode` is read; the other one keeps its default.
   */
  readonly scene_id = input('');
  readonly switch_id = input('');
  readonly room_id = input<string | null>();
  /** From the tag, which may contain anything. */
  readonly switch_status = input<unknown>();

  protected readonly icons = {
    busy: radioOutline,
    choose: radioOutline,
    done: checkmark,
    failed: close,
  };
  protected readonly step = signal<Step>({ state: 'busy', text: '' });
  protected readonly close = modalCloser();
  /** The state to write for the switch. */
  private chosenStatus?: 0 | 1 | undefined;
  /**
   * Turns false for good when the screen is left. The callbacks of `nfccheck` and the 'nfc' event
   * can come later and must then do nothing.
   */
  private isOpen = true;
  /** A tag was written; scans are still ignored for a moment. */
  private isWritten = false;

  private readonly nfc = inject(NfcService);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly records = inject(HomeRecords);
  private readonly switches = inject(QuickSwitch);
  private readonly alert = inject(AlertService);
  private readonly say = inject(Say);
  private readonly findTaggedSwitch = taggedSwitchFinder();
  private readonly pick = pickFromActionSheet();

  constructor() {
    // Subscribes at once: the tag may be scanned before the screen has appeared.
    onAppEvent('nfc', ({ eventId }) => {
      // While a scanned tag is being executed, the event is ignored, so that tag is not
      // overwritten.
      if (this.isOpen && this.writeFlag() && eventId === 1) void this.writeTag();
    });
  }

  /**
   * The inputs can be read from here on, but not yet in the constructor. The token is checked
   * first, because neither writing nor executing shall begin without a login.
   */
  ngOnInit() {
    if (!this.local.getToken()) return this.showFailed('NFCScreenPage.loginerror');
    if (this.writeFlag()) {
      // The result is dropped on purpose: this only starts loading the records before a tag is
      // near. `writeTag` asks again and uses the answer.
      void this.findGoneText();
      return this.checkNfc();
    }
    if (this.mode() === this.nfc.SCENE) return this.playScene();
    return void this.triggerSwitch();
  }

  /**
   * After a successful write the flag is left alone, because `writeTag` has already reset it with
   * the pause of `ignoreWrittenTagMs`.
   */
  ionViewWillLeave() {
    this.isOpen = false;
    if (this.writeFlag() && !this.isWritten) this.nfc.setWriteFlag(false);
  }

  /**
   * Runs when the screen opens for writing and again from the retry button. Either callback may
   * come after the screen was left, so both check `isOpen` before they touch the flag or the step.
   */
  protected checkNfc() {
    this.showBusy('NFCScreenPage.checkNfc');
    this.nfc.nfccheck(
      () => {
        if (!this.isOpen) return;
        // Until the next write succeeds, leaving the screen has to reset the flag that is set
        // below.
        this.isWritten = false;
        this.nfc.setWriteFlag(true);
        this.nfc.fixListeners();
        // A scene has its content at once. A switch has none before the first choice, but after a
        // failed write it keeps the chosen action, so a retry doesn't ask again.
        if (this.tagContent()) this.showBusy('NFCScreenPage.approachNfc');
        else void this.chooseAction();
      },
      (reason) => {
        if (!this.isOpen) return;
        // Only a reason of 'NFC_DISABLED' leads to the retry button and the settings; any other
        // one ends in a plain failure.
        if (reason !== 'NFC_DISABLED') return this.showFailed('NFCScreenPage.noNfc');
        this.showFailed('NFCScreenPage.enableNfc', true);
        this.offerSettings();
      },
    );
  }

  protected readonly chooseAction = exclusiveAction(async () => {
    this.step.set({ state: 'choose', text: 'NFCScreenPage.selectAction' });
    const actions = [
      { label: this.say.translate('NFCScreenPage.turnOn'), value: 1 as const },
      { label: this.say.translate('NFCScreenPage.turnOff'), value: 0 as const },
    ];
    // An undefined result leaves the step at 'choose', whose row opens the sheet again. The check
    // below must compare with undefined, because 0 is a valid choice and means off.
    this.chosenStatus = await this.pick(actions, this.say.translate('NFCScreenPage.selectAction'));
    if (this.chosenStatus !== undefined) this.showBusy('NFCScreenPage.approachNfc');
  });

  /**
   * If the settings can't be opened, this is only logged. The failed step with its retry button
   * stays behind the dialog, for use once NFC is on.
   */
  private offerSettings() {
    const open = () =>
      void this.nfc
        .showSettings()
        .catch((error: unknown) => console.error('No settings of NFC', error));
    void this.alert.showConfirmWithCustomButtons(
      this.say.translate('NFCScreenPage.alertNfchead'),
      this.say.translate('NFCScreenPage.alertNfcbody'),
      [
        { text: this.say.translate('NFCScreenPage.close'), role: 'cancel' },
        { text: this.say.translate('common.openSettings'), handler: open },
      ],
    );
  }

  /** What to write; undefined until the user has chosen what the switch does. */
  private tagContent(): TagContent | undefined {
    if (this.mode() === this.nfc.SCENE) return { text: 'scene', sceneId: this.scene_id() };
    if (this.chosenStatus === undefined) return undefined;
    // A missing room is written as null, the value that `TagAction` has for a tag without a room.
    return {
      text: 'switch',
      switch_id: this.switch_id(),
      room_id: this.room_id() ?? null,
      switch_status: this.chosenStatus,
    };
  }

  /**
   * Does nothing while the action of a switch is still open; the user can hold the tag to the
   * phone again after choosing.
   */
  private async writeTag() {
    const content = this.tagContent();
    if (!content) return;
    this.showBusy(content.text === 'scene' ? 'NFCScreenPage.scenenfc' : 'NFCScreenPage.switchnfc');
    // Runs in parallel, because the tag is held to the phone only briefly.
    const pendingGoneText = undefinedOnTimeout(this.findGoneText());
    try {
      await this.nfc.writeNFC(content);
      // Set before the wait for `pendingGoneText`: if the user leaves during that wait,
      // `ionViewWillLeave` must not reset the flag a second time.
      this.isWritten = true;
      this.nfc.setWriteFlag(false, ignoreWrittenTagMs);
      // The tag is already written here, so this can only change the message. If the target is
      // gone, the failure has no retry button, since writing again would not help.
      const goneText = await pendingGoneText;
      if (goneText) this.showFailed(goneText);
      else this.showDone('NFCScreenPage.writesuccess');
    } catch (error) {
      console.info('The tag was not written', error);
      // Ends the write mode without the pause that follows a success; a retry switches it on again
      // through `checkNfc`.
      this.nfc.setWriteFlag(false);
      this.showFailed('NFCScreenPage.writeerror', true);
    }
  }

  /** The error text if the scene or switch was deleted meanwhile. */
  private async findGoneText(): Promise<string | undefined> {
    const { scenes, devices } = this.records;
    if (this.mode() === this.nfc.SCENE) {
      // `resolve` is the callback of `load`, so `isGone` is asked only after the load has reported
      // back.
      await new Promise((resolve) => scenes.load(resolve));
      return this.records.isGone('scenes', this.scene_id()) ? 'Gone.scene' : undefined;
    }
    await new Promise((resolve) => devices.load(resolve));
    return this.records.isGone('switches', this.switch_id()) ? 'Gone.device' : undefined;
  }

  /**
   * Returns at once; the busy step stays until one of the two callbacks replaces it.
   */
  private playScene() {
    this.showBusy('NFCScreenPage.playscene');
    this.ds.postTriggerScene(
      false,
      { sceneId: this.scene_id() },
      () => this.showDone('NFCScreenPage.success'),
      (failure) => this.showFailed(this.sceneErrorText(failure)),
    );
  }

  /**
   * The 404 has to be tested before `hasResponse`, because it is a response too and would
   * otherwise get the general error text.
   */
  private sceneErrorText(failure?: HttpErrorObject): string {
    if (failure?.status === 404) {
      this.say.goneCount++;
      return 'Gone.scene';
    }
    if (hasResponse(failure)) return 'NFCScreenPage.error';
    // The scene may have been played although no response came.
    return this.local.getInternetStatus() === 'offline'
      ? 'CloudRequests.noAnswer'
      : 'CloudRequests.lostAnswer';
  }

  private async triggerSwitch() {
    this.showBusy('NFCScreenPage.triggerswitch');
    const status = this.switch_status();
    // The strict comparison accepts just the numbers: 1 turns on and 0 turns off, while the string
    // '1' or true from a tag fails here, before any search or command.
    if (status !== 0 && status !== 1) return this.showFailed('NFCScreenPage.noAction');
    const record = await this.findTaggedSwitch(this.switch_id(), this.room_id());
    // Without a record no command is sent and `isConfirmed` is undefined, so a switch that wasn't
    // found shows the same error as one that didn't confirm.
    const isConfirmed = record && (await this.switches.turn(turnCommand(record, status === 1)));
    if (isConfirmed) this.showDone('NFCScreenPage.success');
    else this.showFailed('NFCScreenPage.switchError');
  }

  /**
   * These setters replace the whole step, so the retry button of an earlier failure disappears
   * with the next state.
   */
  private showBusy = (text: string) => this.step.set({ state: 'busy', text });
  private showDone = (text: string) => this.step.set({ state: 'done', text });
  private showFailed = (text: string, canRetry = false) =>
    this.step.set({ state: 'failed', text, canRetry });
}
