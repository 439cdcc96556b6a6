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
import { boundsOf, faultIn, newPlan, passcodeBounds } from './credential';
import { CredentialForm } from './credential-form';
import { CredentialLists } from './credential-lists';
import { busy, enrolment } from './enrolment';
import { LockFrame } from '../frame/lock-frame';
import { cloudRefused, cloudWord } from '../frame/lock-moment';
import { ShownLock } from '../frame/shown-lock';
import { withTimeout } from '../frame/lock-answers';

const sixHoursMs = 21_600_000;
const fetching = busy('AddPassscodePage.fetching');

/** Whether a passcode is among those that a lock tells of, each a record of which only its values are known. */
function holds(passcodes: string, code: string): boolean | undefined {
  const all = jsonOrText(passcodes);
  return Array.isArray(all)
    ? all.some((one) =>
        Object.values(Object(one) as object).some((value) => String(value) === code),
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
      [moment]="enrolment.moment()"
      [saving]="isChecking()"
      next="common.next"
      (goOn)="formDone()"
    >
      @if (asksForCode()) {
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
        <locks-credential-form kind="passcode" [(plan)]="plan" />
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
  protected readonly asksForCode = signal(false);
  /** A text: passcodes may begin with zeros. */
  protected readonly passcode = signal('');
  /** Whether the passcode opens the lock already. */
  protected readonly isChecking = signal(false);
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly lists = inject(CredentialLists);
  private readonly lock = inject(ShownLock);
  private readonly say = inject(Say);
  protected readonly plan = signal(newPlan(this.say.text('AddPassscodePage.name')));
  private readonly screen = inject(DestroyRef);

  protected formDone() {
    // The second of two taps.
    if (this.enrolment.moment().at !== 'form' || this.isChecking()) return undefined;
    if (this.asksForCode()) return this.checkPasscode();
    if (this.plan().validity === 'once') return this.generate();
    const fault = faultIn(this.plan());
    if (fault) return this.say.alert('common.error', fault);
    return this.asksForCode.set(true);
  }

  private async checkPasscode() {
    const code = this.passcode();
    if (!/^\d{6,9}$/.test(code)) {
      this.say.alert('common.error', 'AddPassscodePage.passcodeErr');
      return;
    }
    // The lock would put it in the place of the older one.
    this.isChecking.set(true);
    const isKnown = await this.lists.has(this.lock.record()._id, 'passcode', code);
    this.isChecking.set(false);
    if (this.screen.destroyed) return;
    if (typeof isKnown === 'string') this.enrolment.fail(isKnown);
    else if (isKnown) this.say.alert('common.error', 'AddPassscodePage.exists');
    else this.startPasscode(code);
  }

  private startPasscode(code: string) {
    const [startDate, endDate] = boundsOf(this.plan(), passcodeBounds);
    const byGateway = this.byGateway();
    const listing = {
      intent: TT_API_INTENTS.ADD_PASSCODE,
      keyboardPwd: code,
      keyboardPwdName: this.plan().name,
      startDate,
      endDate,
      addType: byGateway ? 2 : 1,
    };
    const done = 'AddPassscodePage.yourpassCode';
    if (byGateway) {
      void this.enrolment.list(listing, { kind: 'passcode', saves: fetching, done }, code, false);
      return;
    }
    const processing = busy('AddPassscodePage.processing');
    void this.enrolment.begin({
      kind: 'passcode',
      number: code,
      finds: fetching,
      works: processing,
      saves: processing,
      done,
      enrol: async ({ lockData, lockMac }) => {
        await this.ble.tongTongAddPasscode(code, startDate, endDate, lockData, lockMac);
        return code;
      },
      wasTaken: ({ lockData, lockMac }) =>
        withTimeout(this.ble.tongTongGetAllPasscodes(lockData, lockMac)).then(
          ({ passcodes }) => holds(passcodes, code),
          () => undefined,
        ),
      listing: () => listing,
    });
  }

  private generate() {
    const { moment, finish } = this.enrolment;
    const now = Date.now();
    const body = {
      intent: TT_API_INTENTS.GENERATE_PASSCODE,
      home_id: this.lock.home,
      keyboardPwdName: `OTP${now}`,
      keyboardPwdType: TT_PASSCODE_VALIDITY_TYPES.ONE_TIME,
      UDid: this.lock.record()._id,
      startDate: now,
      endDate: now + sixHoursMs,
    };
    const fail = (code: string, message: string) =>
      moment.set({
        at: 'failed',
        failure: { head: this.say.text('common.error'), message: this.say.text(message), code },
        way: 'LockFrame.goBack',
      });
    const taken = (answer: unknown) => {
      const { keyboardPwd } = Object(answer) as { keyboardPwd?: string | number };
      if (!keyboardPwd) return fail('ETTPC1035', 'AddPassscodePage.passcodeGenErr');
      this.passcode.set(String(keyboardPwd));
      return finish('AddPassscodePage.yourpassCode');
    };
    const failed = async (failure?: HttpErrorObject) => {
      // Only the answer may have been lost.
      const made =
        !cloudRefused(failure) &&
        (await this.lists.find(
          body.UDid,
          'passcode',
          ({ keyboardPwdName }) => keyboardPwdName === body.keyboardPwdName,
        ));
      if (typeof made === 'object') return taken(made);
      const isUnclear = made === 'internet' && 'LockFrame.undecided';
      return fail('ETTPC1036', isUnclear || cloudWord(failure) || 'LockFrame.internet');
    };
    moment.set(fetching);
    this.ds.postTongTongApi(body, taken, (failure) => void failed(failure), false, true);
  }

  protected async copyPassCode() {
    try {
      await navigator.clipboard.writeText(this.passcode());
      this.say.toast('AddPassscodePage.copied');
    } catch {
      this.say.toast('AddPassscodePage.notCopied');
    }
  }
}
