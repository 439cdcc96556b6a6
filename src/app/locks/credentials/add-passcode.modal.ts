/*
 * Gives a lock a passcode in one of three ways. A code for one use is generated by the cloud; a
 * code that the user types is either sent to the cloud for the gateway to write, or written over
 * Bluetooth and then recorded. The frame's one button leads through the steps: first the form,
 * then, for a typed code, the code field. The passcode signal holds the code in each case, and the
 * result area shows it from there.
 */
import { Component, DestroyRef, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { keypadOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { TT_API_INTENTS, TT_PASSCODE_VALIDITY_TYPES } from '../../core/locks/lock-intents';
import { HttpErrorObject, jsonOrText } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { ActionButton } from '../../ui/action-button';
import { Field } from '../../ui/field';
import { toPeriod, validateDraft, createDraft, unlimitedPasscode } from './credential';
import { CredentialForm } from './credential-form';
import { CredentialLists } from './credential-lists';
import { busyState, enrolment } from './enrolment';
import { LockFrame } from '../frame/lock-frame';
import { isRefusedByCloud, cloudErrorMessage } from '../frame/lock-action-state';
import { ShownLock } from '../frame/shown-lock';
import { withTimeout } from '../frame/lock-timeout';

/**
 * 6 * 60 * 60 * 1000.
 */
const sixHoursMs = 21_600_000;
const fetchingState = busyState('AddPassscodePage.fetching');

/** Whether a passcode is among those that a lock tells of, each a record of which only its values are known. */
function containsPasscode(passcodes: string, code: string): boolean | undefined {
  const parsed = jsonOrText(passcodes);
  return Array.isArray(parsed)
    ? parsed.some((record) =>
        Object.values(Object(record) as object).some((value) => String(value) === code),
      )
    : undefined;
}

/** Gives a lock a passcode that the user thinks up, or has the cloud think one up that works once. */
@Component({
  selector: 'app-add-passcode',
  imports: [ActionButton, CredentialForm, Field, LockFrame, TranslatePipe],
  template: `
    <locks-frame
      [title]="'AddPassscodePage.title' | translate"
      [icon]="icon"
      [state]="enrolment.state()"
      [saving]="isChecking()"
      nextLabel="common.next"
      (next)="formDone()"
    >
      @if (isCodeStep()) {
        <div class="group-heading" aria-hidden="true">
          {{ 'AddPassscodePage.passcode' | translate }}
        </div>
        <ui-field
          inputMode="numeric"
          enterKeyHint="done"
          placeholder=""
          [icon]="icon"
          [label]="'AddPassscodePage.passcode' | translate"
          [(value)]="passcode"
        />
      } @else {
        <locks-credential-form kind="passcode" [(draft)]="draft" />
      }
      <div result>
        <output>{{ passcode() }}</output>
        <ui-action-button
          kind="other"
          [label]="'AddPassscodePage.copyPasscode' | translate"
          (click)="copyPassCode()"
        />
      </div>
    </locks-frame>
  `,
  styles: `
    output {
      display: block;
      margin: var(--space-6) 0;
      font: 600 40px/1.2 var(--font);
      letter-spacing: 0.08em;
      user-select: text;
    }
  `,
})
export class AddPassscodePage {
  /** The cloud has the home's gateway write the passcode into the lock. */
  readonly byGateway = input(false);
  protected readonly enrolment = enrolment();
  protected readonly icon = keypadOutline;
  /**
   * Goes from false to true once the form is valid, and stays so while the page lives.
   */
  protected readonly isCodeStep = signal(false);
  /** A text: passcodes may begin with zeros. */
  protected readonly passcode = signal('');
  /** Whether the passcode opens the lock already. */
  protected readonly isChecking = signal(false);
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly lists = inject(CredentialLists);
  private readonly lock = inject(ShownLock);
  /**
   * Comes before the draft, which needs it for its translated name.
   */
  private readonly say = inject(Say);
  protected readonly draft = signal(createDraft(this.say.translate('AddPassscodePage.name')));
  private readonly destroyRef = inject(DestroyRef);

  protected formDone() {
    // The second of two taps.
    if (this.enrolment.state().phase !== 'form' || this.isChecking()) return undefined;
    // The order of these checks matters. In the code step the form has already passed, so the
    // press submits the code. A code for one use skips both the validation and the code step,
    // since its name and period are set by the generating request.
    if (this.isCodeStep()) return this.submitPasscode();
    if (this.draft().validity === 'once') return this.generatePasscode();
    const error = validateDraft(this.draft());
    if (error) return this.say.alert('common.error', error);
    return this.isCodeStep.set(true);
  }

  private async submitPasscode() {
    const code = this.passcode();
    // Six to nine digits, with leading zeros allowed: "012345" passes, "12345" does not.
    if (!/^\d{6,9}$/.test(code)) {
      this.say.alert('common.error', 'AddPassscodePage.passcodeErr');
      return;
    }
    // The lock would put it in the place of the older one.
    this.isChecking.set(true);
    // The answer is true, false or, if the question could not be settled, a text with the reason.
    const exists = await this.lists.checkExists(this.lock.record()._id, 'passcode', code);
    this.isChecking.set(false);
    // The page may have been closed during the wait; without this, an alert could still appear or
    // a passcode be added after the user has left.
    if (this.destroyRef.destroyed) return;
    // The text has to be tested first, because it is truthy and would otherwise be taken for an
    // existing passcode.
    if (typeof exists === 'string') this.enrolment.fail(exists);
    else if (exists) this.say.alert('common.error', 'AddPassscodePage.exists');
    else this.addPasscode(code);
  }

  /**
   * Both ways share one request, and only addType tells them apart: 2 when the gateway writes the
   * code, 1 when this device does. With a gateway the request alone is enough, so that branch
   * returns before Bluetooth is used.
   */
  private addPasscode(code: string) {
    const [startDate, endDate] = toPeriod(this.draft(), unlimitedPasscode);
    const byGateway = this.byGateway();
    const addRequest = {
      intent: TT_API_INTENTS.ADD_PASSCODE,
      keyboardPwd: code,
      keyboardPwdName: this.draft().name,
      startDate,
      endDate,
      addType: byGateway ? 2 : 1,
    };
    const doneText = 'AddPassscodePage.yourpassCode';
    if (byGateway) {
      void this.enrolment.saveToCloud(
        addRequest,
        { kind: 'passcode', saves: fetchingState, done: doneText },
        code,
        false,
      );
      return;
    }
    const processingState = busyState('AddPassscodePage.processing');
    void this.enrolment.enrol({
      kind: 'passcode',
      number: code,
      searching: fetchingState,
      processing: processingState,
      saves: processingState,
      done: doneText,
      // The code is already known, so it is handed back as the credential's number once the lock
      // has taken it.
      enrol: async ({ lockData, lockMac }) => {
        await this.ble.tongTongAddPasscode(code, startDate, endDate, lockData, lockMac);
        return code;
      },
      // Asks the lock itself whether it holds the code. A timeout or a failed reading gives
      // undefined rather than false, since neither proves that the code is absent.
      checkOnLock: ({ lockData, lockMac }) =>
        withTimeout(this.ble.tongTongGetAllPasscodes(lockData, lockMac)).then(
          ({ passcodes }) => containsPasscode(passcodes, code),
          () => undefined,
        ),
      toAddRequest: () => addRequest,
    });
  }

  /**
   * Asks the cloud for a code that works once and shows it, without Bluetooth. An answer with a
   * code ends in success; after a failure the lock's list is searched before the user is told that
   * it went wrong.
   */
  private generatePasscode() {
    const { state, finish } = this.enrolment;
    // Read once, because the name, the start and the end all build on it. With now at 1000, the
    // name is "OTP1000" and the end is 21601000. The name is also what a lost passcode is found
    // by, so it must stay the same for the whole attempt.
    const now = Date.now();
    const body = {
      intent: TT_API_INTENTS.GENERATE_PASSCODE,
      home_id: this.lock.homeId,
      keyboardPwdName: `OTP${now}`,
      keyboardPwdType: TT_PASSCODE_VALIDITY_TYPES.ONE_TIME,
      UDid: this.lock.record()._id,
      startDate: now,
      endDate: now + sixHoursMs,
    };
    const fail = (code: string, message: string) =>
      state.set({
        phase: 'failed',
        failure: {
          head: this.say.translate('common.error'),
          message: this.say.translate(message),
          code,
        },
        buttonLabel: 'LockFrame.goBack',
      });
    // An answer without a code, even null, is a failure of its own. The code is stored before the
    // page finishes, so that the result has it to show.
    const onGenerated = (answer: unknown) => {
      const { keyboardPwd } = Object(answer) as { keyboardPwd?: string | number };
      if (!keyboardPwd) return fail('ETTPC1035', 'AddPassscodePage.passcodeGenErr');
      this.passcode.set(String(keyboardPwd));
      return finish('AddPassscodePage.yourpassCode');
    };
    // After a refusal there is nothing to look for, so the search is skipped. Otherwise a record
    // with this attempt's name proves that the code was made, and it is treated like a normal
    // answer.
    const onError = async (failure?: HttpErrorObject) => {
      // Only the answer may have been lost.
      const generated =
        !isRefusedByCloud(failure) &&
        (await this.lists.find(
          body.UDid,
          'passcode',
          ({ keyboardPwdName }) => keyboardPwdName === body.keyboardPwdName,
        ));
      if (typeof generated === 'object') return onGenerated(generated);
      // If the search failed for want of a connection, it stays open whether a code exists, and
      // the message says so. That goes before the cloud's own message, and the general connection
      // text is the last resort.
      const isUnclear = generated === 'internet' && 'LockFrame.undecided';
      return fail('ETTPC1036', isUnclear || cloudErrorMessage(failure) || 'LockFrame.internet');
    };
    state.set(fetchingState);
    this.ds.postTongTongApi(body, onGenerated, (failure) => void onError(failure), false, true);
  }

  /**
   * The clipboard can refuse, for instance when permission is denied, or be absent outside a
   * secure context. Both end in the catch, so the user is told to copy the code by hand instead of
   * believing it was copied.
   */
  protected async copyPassCode() {
    try {
      await navigator.clipboard.writeText(this.passcode());
      this.say.toast('AddPassscodePage.copied');
    } catch {
      this.say.toast('AddPassscodePage.notCopied');
    }
  }
}
