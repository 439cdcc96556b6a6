/*
 * Shows the moods of the picker's light or group in a grid, and a form in its place while
 * `newMoodColour` has a value. A tap hands the mood's colour to ColorPickerState, which also
 * supplies the record. Adding and removing both end in `save`, which sends the list for the group
 * or the light. Once that has succeeded, the shared state and the local `stored` take over the
 * result. A group's default moods are joined on for display and stay out of what is sent.
 */
import { Component, computed, inject, linkedSignal, model, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { water } from 'ionicons/icons';
import { AppConstants } from '../core/brand/app-constants';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { RecordEdit } from '../core/records/save-record';
import { stripCachePrefix } from '../core/utils/record-ids';
import { Mood } from '../core/model/device';
import { Err, Ok } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { ActionButton } from '../ui/action-button';
import { EditGrid } from '../ui/edit-grid';
import { Field } from '../ui/field';
import { LightDot } from '../ui/light-dot';
import { Row } from '../ui/row';
import { ColorPickerState } from './color-picker-state';
import { editableList, listEdit } from './editable-list';
import { lightGroups } from './light-groups';

/**
 * The template compares this with own and default moods together: with three defaults, five own
 * ones would reach the limit.
 */
const maxMoods = 8;

/** The named colours of a light or a group; groups also have default ones. */
@Component({
  selector: 'lights-mood-grid',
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
    @if (newMoodColour(); as colour) {
      <div class="section-heading">
        <h2>{{ 'ColorPickerPage.addMood' | translate }}</h2>
        <ion-button fill="clear" (click)="newMoodColour.set(undefined)">
          {{ 'common.cancel' | translate }}
        </ion-button>
      </div>
      <ion-list>
        <ui-row [label]="'ColorPickerPage.color' | translate">
          <ui-light-dot slot="end" [colour]="colour" />
        </ui-row>
        <ui-field
          autocapitalize="sentences"
          enterKeyHint="done"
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
        [editing]="list.isEditing()"
        [busy]="list.busy()"
        [isFixed]="isDefault"
        [addLabel]="moods().length < maxMoods ? ('ColorPickerPage.addMood' | translate) : ''"
        (editToggled)="list.toggleEditing()"
        (removeTapped)="list.remove($event)"
        (itemTapped)="selectMood($event)"
        (addTapped)="addMood()"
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
      /* Keeps dark colours visible on the tile. */
      filter: drop-shadow(0 0 1px var(--text-quiet));
    }
  `,
})
export class MoodGrid {
  /** Colour of the mood being added; chosen on the colour wheel. */
  readonly newMoodColour = model<string>();

  private readonly state = inject(ColorPickerState);
  private readonly groups = lightGroups();
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);
  /**
   * Starts again from the record whenever its moods change, yet can be written, so that `save`
   * shows a new list at once.
   */
  private readonly stored = linkedSignal(
    () => (this.state.group() ?? this.state.record())?.moods ?? [],
  );
  protected readonly list = editableList(this.stored, (moods, ok, err) =>
    this.save(moods, ok, err),
  );
  /**
   * Translated once, when the component is created; `say` has to be declared above for that. The
   * objects must stay the same ones, as `isDefault` compares by identity.
   */
  private readonly defaults: readonly Mood[] = AppConstants.DEFAULT_MOODS.map(
    ({ name, color }) => ({ name: this.say.translate(`ColorPickerPage.mood${name}`), color }),
  );
  protected readonly moods = computed(() => [
    ...this.list.items(),
    ...(this.state.group() ? this.defaults : []),
  ]);
  protected readonly adding = exclusiveRequest();
  protected readonly name = signal('');
  protected readonly maxMoods = maxMoods;
  protected readonly drop = water;
  /**
   * A mood of the user's with the same name and colour as a default one is another object, so it
   * can still be removed.
   */
  protected readonly isDefault = (mood: Mood) => this.defaults.includes(mood);

  protected selectMood({ color }: Mood) {
    if (!this.list.isEditing()) this.state.chooseMood(color);
  }

  protected addMood() {
    this.name.set('');
    // Takes the colour shown now as a start. Setting it is also what swaps the grid for the form.
    this.newMoodColour.set(this.state.colour.value());
  }

  protected saveMood(color: string) {
    const name = this.name().trim();
    if (!name) return this.say.topToast('ColorPickerPage.provideName');
    // Builds on `stored` and not on `moods`, which would write a group's default moods into its
    // record.
    this.adding.send(
      (ok: Ok<unknown>, err) => this.save([...this.stored(), { name, color }], ok, err),
      () => this.newMoodColour.set(undefined),
    );
  }

  private save(changed: Mood[], ok: Ok<unknown>, err: Err) {
    const group = this.state.group();
    const light = this.state.record();
    // What both kinds of record share: the list before and after the change, and how to read the
    // moods from a record. Each branch below adds its own request.
    const edit = (send: RecordEdit<{ moods?: Mood[] }, Mood[]>['send']) =>
      listEdit(this.stored(), changed, ({ moods }: { moods?: Mood[] }) => moods, send);
    // Uses the list it is handed, not `changed`, because the one that was saved may differ from
    // the one asked for.
    const onSaved = (moods: Mood[]) => {
      this.state.changeRecord({ moods });
      this.stored.set(moods);
      ok(moods);
    };
    // The group comes first, in the same order as in `stored`, so the list shown and the record
    // written belong together.
    if (group) {
      const { _id: group_control_id } = group;
      const groupEdit = edit((cloud, moods, ...callbacks) =>
        cloud.postEditGroupControl({ group_control_id, moods }, ...callbacks),
      );
      this.groups.save(group_control_id, groupEdit)(onSaved, err);
    } else if (light) {
      // A light's id can carry the cache prefix, while the request and the lookup in `switches`
      // take the bare one.
      const id = stripCachePrefix(light._id);
      const lightEdit = edit((cloud, moods, ...callbacks) =>
        cloud.postEditSwitch({ id, moods }, ...callbacks),
      );
      this.records.save('switches', id, lightEdit)(onSaved, err);
    }
  }
}
