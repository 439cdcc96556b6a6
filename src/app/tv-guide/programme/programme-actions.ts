/*
 * Offers the buttons below a programme's details and carries out what they say. The main button's
 * action follows from the clock and the box's reminders: watch once the airing has begun, before
 * that remind or forget. Recording, favourite and the main button each appear under conditions of
 * their own, and without any of them the footer goes too. A tap checks the action against a
 * refreshed clock, then hands the airing to the tuner or the reminders. Favourites are kept per
 * programme, and a choice shows while its request is still pending.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import {
  heart,
  heartOutline,
  notifications,
  notificationsOutline,
  play,
  radioButtonOnOutline,
} from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { cloudData } from '../../core/pages/cloud-data';
import { optimisticChoice } from '../../core/records/optimistic-choice';
import { onRefreshDue } from '../../core/pages/refresh';
import { DataService } from '../../core/rest/data.service';
import { ActionButton } from '../../ui/action-button';
import { PageFooter } from '../../ui/page-footer';
import { SetTopBox } from '../set-top-box/set-top-box';
import { SetTopBoxTuner } from '../set-top-box/set-top-box-tuner';
import { titleOf } from './posters';
import { currentTime } from '../../core/pages/current-time';
import { programmeRecorder, recordingCodes } from './programme-recorder';
import { programmeReminders, getReminders } from './programme-reminders';
import { AiringDetails } from './airing-details';

/**
 * The keys are the values of `action`. The label of `forget` states that the reminder is set, and
 * tapping it removes the reminder.
 */
const actions = {
  watch: { icon: play, label: 'ProgrammeCard.watch', kind: 'primary' },
  remind: { icon: notificationsOutline, label: 'ProgrammeCard.remind', kind: 'primary' },
  forget: { icon: notifications, label: 'EpgMainPage.reminderSet', kind: 'secondary' },
} as const;

type FavouriteChange = Parameters<DataService['postEditFavPrograms']>[0];

/** Buttons to watch an airing, set a reminder, record it, and make the programme a favourite. */
@Component({
  selector: 'guide-programme-actions',
  providers: [SetTopBoxTuner],
  imports: [ActionButton, PageFooter, IonIcon, TranslatePipe],
  template: `
    @let button = actions[action()];
    @if (details().isRequested || hasAction()) {
      <ui-page-footer>
        <div>
          @if (details().isRequested) {
            <button
              type="button"
              [attr.aria-label]="'ProgramDetailsPage.favourite' | translate"
              [attr.aria-pressed]="isFavourite()"
              [disabled]="!favourites.value()"
              (click)="toggleFav()"
            >
              <ion-icon aria-hidden="true" [icon]="isFavourite() ? heart : heartOutline" />
            </button>
          }
          @if (recordingCodes()) {
            <button
              type="button"
              class="record"
              [attr.aria-label]="'ProgramDetailsPage.record' | translate"
              (click)="record(box(), details().airing, recordingCodes())"
            >
              <ion-icon aria-hidden="true" [icon]="radioButtonOnOutline" />
            </button>
          }
          @if (hasAction()) {
            <ui-action-button
              [label]="button.label | translate"
              [kind]="button.kind"
              [busy]="runAction.busy()"
              (click)="runAction()"
              ><ion-icon slot="start" aria-hidden="true" [icon]="button.icon"
            /></ui-action-button>
          }
        </div>
      </ui-page-footer>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    div {
      display: flex;
      align-items: center;
      gap: var(--gap-tiles);
      min-height: 76px;
    }
    button {
      display: grid;
      flex: none;
      place-items: center;
      width: 52px;
      height: 52px;
      padding: 0;
      border-radius: 50%;
      background: var(--surface-key);
      color: var(--text);
      font-size: 24px;

      &:active {
        background: var(--surface-pressed);
      }
      &:disabled {
        color: var(--text-disabled);
      }
    }
    .record {
      color: var(--danger);
    }
    ui-action-button {
      flex: 1;
      min-width: 0;
    }
  `,
})
export class ProgrammeActions {
  readonly details = input.required<AiringDetails>();
  readonly box = input.required<SetTopBox>();

  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly tuner = inject(SetTopBoxTuner);
  private readonly reminders = programmeReminders();
  protected readonly record = programmeRecorder();
  protected readonly actions = actions;
  protected readonly heart = heart;
  protected readonly heartOutline = heartOutline;
  protected readonly radioButtonOnOutline = radioButtonOnOutline;

  private readonly now = currentTime();
  /**
   * An airing that starts exactly now is already `watch`, and stays so after its end, when
   * `hasAction` hides the button. The start is tested first, so a reminder no longer matters once
   * the airing runs.
   */
  protected readonly action = computed(() => {
    const { _id, starttime } = this.details().airing;
    if (starttime <= this.now()) return 'watch';
    return getReminders(this.box()).some((airing) => airing._id === _id) ? 'forget' : 'remind';
  });
  private readonly isOver = computed(() => this.details().airing.endtime <= this.now());
  /**
   * A reminder can be removed even without a box id, but setting one needs it. Watching needs a
   * requested airing that is not over, and either the opener's own way to tune or a box with a
   * known channel number.
   */
  protected readonly hasAction = computed(() => {
    const { isRequested, number, watch } = this.details();
    if (this.action() === 'forget') return true;
    if (this.action() === 'remind') return !!this.box().id;
    const canTune = !!watch || (!!this.box().id && number !== 'unknown');
    return isRequested && !this.isOver() && canTune;
  });
  /**
   * Inside the function the bare name is the imported helper, not this signal. Undefined, as for
   * an airing that has started, hides the record button.
   */
  protected readonly recordingCodes = computed(() => {
    const { isRequested, number } = this.details();
    const canRecord = isRequested && this.action() !== 'watch';
    return canRecord ? recordingCodes(this.box(), number) : undefined;
  });

  /** Ids of the favourite programmes; for episodes, the id of the series. */
  protected readonly favourites = cloudData<unknown[]>((ok, err) =>
    this.ds.background.getFavPrograms('basic', ok, err, false),
  );
  /**
   * `||` also skips an empty series id. Looking up and changing a favourite must both use this id,
   * or the heart would not match the list.
   */
  private readonly programmeId = computed(() => {
    const { program, programid } = this.details().airing;
    return program.mainprogramid || programid;
  });
  private readonly changeFavourite = optimisticChoice<FavouriteChange>(
    {
      load: (onEnd) => {
        this.favourites.load(onEnd);
        this.box().favourites.load();
      },
    },
    {
      send: (cloud, _id, body, ok, err) => cloud.postEditFavPrograms(body, ok, err),
      onAccepted: (id, { action }) => {
        // Taking the id out before adding it keeps it single: from [a, b], adding a gives [b, a]
        // and removing a gives [b]. The default covers a list that has no value yet.
        this.favourites.value.update((all = []) => [
          ...all.filter((favourite) => favourite !== id),
          ...(action === 'add' ? [id] : []),
        ]);
        this.favourites.markChanged();
        this.box().favourites.load();
      },
    },
  );
  /**
   * A pending change decides before the list does, so a programme with a pending `add` counts as a
   * favourite though its id is not in the list yet.
   */
  protected readonly isFavourite = computed(() => {
    const id = this.programmeId();
    const pending = this.changeFavourite.pending(id);
    return pending ? pending.action === 'add' : !!this.favourites.value()?.includes(id);
  });

  constructor() {
    this.favourites.load();
    // Another phone may have changed them.
    onRefreshDue(() => {
      this.favourites.load();
      this.box().reminders.load();
    });
  }

  protected readonly runAction = exclusiveAction(async () => {
    // Kept from before the refresh, as this is what the button showed when it was tapped.
    const action = this.action();
    this.now.refresh();
    // The airing may have started meanwhile, and the button offers something else now.
    if (this.action() !== action) return;
    const { airing, channel: channelname, number: channelno } = this.details();
    // Null rather than undefined, since a destructuring default replaces undefined but lets null
    // through.
    const mainprogramid = airing.program.mainprogramid ?? null;
    const handlers = {
      watch: () => this.watch(),
      remind: () =>
        this.reminders.set(this.box(), airing, { channelname, channelno, mainprogramid }),
      forget: () => this.reminders.remove(this.box(), airing),
    };
    await handlers[action]();
  });

  /**
   * The opener's own way to tune replaces the tuner, its log and the toast. Otherwise the toast
   * appears only if the tuner's answer is truthy.
   */
  private async watch(): Promise<unknown> {
    const { airing, number, watch } = this.details();
    if (watch) return watch();
    const log = { channel: airing.channelid, programme: this.programmeId() };
    if (await this.tuner.tuneToNumber(this.box(), number, log))
      this.say.topToast('ProgramDetailsPage.playing', { name: titleOf(airing.program) });
    return undefined;
  }

  /**
   * The airing's `_id` is left out of what is sent. Because `isFavourite` counts a pending change,
   * a second tap during a pending `add` asks for `remove`.
   */
  protected toggleFav() {
    const { _id, ...program } = this.details().airing;
    const action = this.isFavourite() ? 'remove' : 'add';
    this.changeFavourite(this.programmeId(), { program, action });
  }
}
