import { Component, computed, inject, linkedSignal, model, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { water } from 'ionicons/icons';
import { AppConstants } from '../core/brand/app-constants';
import { Say } from '../core/dialogs/say.service';
import { stripCachePrefix } from '../core/utils/record-ids';
import { Mood } from '../core/model/device';
import { Err, Ok } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { EditGrid } from '../ui/edit-grid';
import { Field } from '../ui/field';
import { LightDot } from '../ui/light-dot';
import { Row } from '../ui/row';
import { editableList, storeMerged } from './editable-list';
import { newestRecord } from './newest-record';
import { ColorPickerState } from './color-picker-state';

const maxMoods = 8;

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
      /* Dark colours stay visible on the tile. */
      filter: drop-shadow(0 0 1px var(--text-quiet));
    }
  `,
})
export class MoodGrid {
  /** The colour of the mood that is being added, which the wheel chooses meanwhile. */
  readonly newMoodColour = model<string>();

  private readonly state = inject(ColorPickerState);
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly newest = newestRecord();
  private readonly stored = linkedSignal(
    () => (this.state.group() ?? this.state.record())?.moods ?? [],
  );
  protected readonly list = editableList(this.stored, (moods, ok, err) =>
    this.save(moods, ok, err),
  );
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
  protected readonly isDefault = (mood: Mood) => this.defaults.includes(mood);

  protected selectMood({ color }: Mood) {
    if (!this.list.isEditing()) this.state.chooseMood(color);
  }

  protected addMood() {
    this.name.set('');
    this.newMoodColour.set(this.state.colour.value());
  }

  protected saveMood(color: string) {
    const name = this.name().trim();
    if (!name) return this.say.topToast('ColorPickerPage.provideName');
    this.adding.send(
      (ok: Ok<unknown>, err) => this.save([...this.stored(), { name, color }], ok, err),
      () => this.newMoodColour.set(undefined),
    );
  }

  private save(changed: Mood[], ok: Ok<unknown>, err: Err) {
    const [group, light, old] = [this.state.group(), this.state.record(), this.stored()];
    storeMerged(
      [old, changed],
      (then) => {
        const take = ({ moods = old }: { moods?: Mood[] }) => then(moods);
        if (group) this.newest.ofGroup(group, take);
        else if (light) this.newest.ofLight(light, take);
      },
      (moods, done, failed) => {
        if (group)
          this.ds.postEditGroupControl({ group_control_id: group._id, moods }, done, failed);
        else if (light)
          this.ds.postEditSwitch({ id: stripCachePrefix(light._id), moods }, done, failed);
      },
      (moods) => {
        this.state.changeRecord({ moods });
        this.stored.set(moods);
        ok(moods);
      },
      err,
    );
  }
}
