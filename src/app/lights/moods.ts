/*
 * Shows the moods of the record given as `of`, and a form in their place while `draft` has a
 * colour. A tap emits the mood's colour through `chosen`; the parent decides what becomes of it.
 * Adding and removing both lead to `save`, which first reads the record again, carries the change
 * over to that list and then sends the whole of it. Only when the cloud has accepted it are the
 * record and the local `stored` updated.
 */
import {
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  model,
  output,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { water } from 'ionicons/icons';
import { AppConstants } from '../core/brand/app-constants';
import { Say } from '../core/dialogs/say.service';
import { ownId } from '../core/help/own-id';
import { GroupControl, Mood, SwitchAppliance } from '../core/model/device';
import { Err, Ok } from '../core/model/http-error';
import { oneRequest } from '../core/pages/attempts';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { EditGrid } from '../ui/edit-grid';
import { Field } from '../ui/field';
import { LightDot } from '../ui/light-dot';
import { Row } from '../ui/row';
import { changedAlike, editedList } from './edited-list';
import { newestRecord } from './newest-record';

/**
 * Default moods count as well, since the template compares it with the joined list.
 */
const most = 8;
const defaults: readonly Mood[] = AppConstants.DEFAULT_MOODS;

/** The named colours of a light or a group; a group has some from the start. */
@Component({
  selector: 'lights-moods',
  imports: [
    ActionButton,
    EditGrid,
    Field,
    IonButton,
    IonIcon,
    IonList,
    LightDot,
    Row,
    TranslatePipe,
  ],
  template: `
    @if (draft(); as colour) {
      <div class="section-heading">
        <h2>{{ 'ColorPickerPage.addMood' | translate }}</h2>
        <ion-button fill="clear" (click)="draft.set(undefined)">
          {{ 'common.cancel' | translate }}
        </ion-button>
      </div>
      <ion-list>
        <ui-row [label]="'ColorPickerPage.color' | translate">
          <ui-light-dot slot="end" [colour]="colour" />
        </ui-row>
        <ui-field
          capitals="sentences"
          enter="done"
          [label]="'ColorPickerPage.name' | translate"
          [(value)]="name"
        />
      </ion-list>
      <ui-action-button
        [label]="'common.save' | translate"
        [busy]="adding.busy()"
        (click)="saveMood(colour)"
      />
    } @else {
      <ui-edit-grid
        [title]="'ColorPickerPage.moods' | translate"
        [items]="moods()"
        [editing]="list.editing()"
        [busy]="list.busy()"
        [isFixed]="isDefault"
        [addLabel]="moods().length < most ? ('ColorPickerPage.addMood' | translate) : ''"
        (edit)="list.edit()"
        (removed)="list.remove($event)"
        (open)="selectMood($event)"
        (added)="addMood()"
      >
        <ng-template let-mood>
          <ion-icon aria-hidden="true" [icon]="drop" [style.color]="mood.color" />
        </ng-template>
      </ui-edit-grid>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    ion-icon {
      font-size: 26px;
      /* Dark colours stay visible on the tile. */
      filter: drop-shadow(0 0 1px var(--text-quiet));
    }
  `,
})
export class Moods {
  /** The record that holds them: they are changed in it when the cloud has them. */
  readonly of = input.required<SwitchAppliance | GroupControl>();
  /**
   * Copied into `draft` when the user starts to add a mood; later changes of this input do not
   * reach the draft through this component.
   */
  readonly colour = input('');
  /** The colour of the mood that is being added, which the wheel chooses meanwhile. */
  readonly draft = model<string>();
  /**
   * The colour of a tapped mood; nothing is emitted in edit mode.
   */
  readonly chosen = output<string>();

  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly newest = newestRecord();
  /**
   * Follows the input, but can also be written: `save` changes the record in place, which no
   * signal notices.
   */
  private readonly stored = linkedSignal(() => this.of().moods ?? []);
  protected readonly list = editedList(this.stored, (moods, ok, err) => this.save(moods, ok, err));
  /**
   * Only groups have the key `group_type`, so it tells the two kinds of record apart. The defaults
   * come last and never enter `stored`.
   */
  protected readonly moods = computed(() => [
    ...this.list.items(),
    ...('group_type' in this.of() ? defaults : []),
  ]);
  protected readonly adding = oneRequest();
  protected readonly name = signal('');
  protected readonly most = most;
  protected readonly drop = water;
  /**
   * Compares by identity, which works because `moods` passes on the very objects of `defaults`.
   */
  protected readonly isDefault = (mood: Mood) => defaults.includes(mood);

  protected selectMood({ color }: Mood) {
    if (!this.list.editing()) this.chosen.emit(color);
  }

  protected addMood() {
    this.name.set('');
    this.draft.set(this.colour());
  }

  protected saveMood(color: string) {
    const name = this.name().trim();
    if (!name) return this.say.topToast('ColorPickerPage.provideName');
    // The new mood goes to the end of `stored`, which lacks the defaults; `moods` would have them
    // saved with the group. The second callback closes the form by clearing the colour.
    this.adding.send(
      (ok: Ok<unknown>, err) => this.save([...this.stored(), { name, color }], ok, err),
      () => this.draft.set(undefined),
    );
  }

  private save(changed: Mood[], ok: Ok<unknown>, err: Err) {
    // Taken before the record is read again: the answer arrives later, and the change has to be
    // measured against the list the user saw.
    const [record, old] = [this.of(), this.stored()];
    // A record without moods gives undefined, and then the list known here stands in for the
    // newest one.
    const send = (newest: Mood[] = old) => {
      const moods = changedAlike(newest, old, changed);
      // Runs when the cloud has accepted the list. The record's owner sees the change through the
      // object itself, this component through `stored`, and `ok` comes last, so whoever waits for
      // it finds both up to date.
      const saved = (answer: unknown) => {
        record.moods = moods;
        this.stored.set(moods);
        ok(answer);
      };
      // A group is addressed by its id as it stands, a light by the result of `ownId`.
      if ('group_type' in record)
        this.ds.postEditGroupControl({ group_control_id: record._id, moods }, saved, err);
      else this.ds.postEditSwitch({ id: ownId(record._id), moods }, saved, err);
    };
    // The callback also runs when reading fails, then with the record passed in, so the change is
    // sent in either case.
    if ('group_type' in record) this.newest.ofGroup(record, ({ moods }) => send(moods));
    else this.newest.ofLight(record, ({ moods }) => send(moods));
  }
}
