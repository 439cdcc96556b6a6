import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { pulseOutline } from 'ionicons/icons';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { stripCachePrefix } from '../core/utils/record-ids';
import { SwitchAppliance } from '../core/model/device';
import { Err, Ok } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { DataService } from '../core/rest/data.service';
import { EditGrid } from '../ui/edit-grid';
import { editableList, storeMerged } from './editable-list';
import { LightPattern, withPresets, StoredPattern, toStoredPatterns } from './light-patterns';
import { newestRecord } from './newest-record';
import { ColorPickerState } from './color-picker-state';

const maxPatterns = 8;
const withoutId = ({ name, pattern }: StoredPattern): StoredPattern => ({ name, pattern });

/** The patterns that a light can play. */
@Component({
  selector: 'lights-patterns',
  imports: [EditGrid, IonIcon, IonSpinner, TranslatePipe],
  template: `
    <ui-edit-grid
      [title]="'ColorPickerPage.patterns' | translate"
      [items]="list.items()"
      [editing]="list.isEditing()"
      [busy]="list.busy()"
      [isFixed]="isPreset"
      [addLabel]="
        list.items().length < maxPatterns ? ('CreateLightPatternPage.title' | translate) : ''
      "
      (editToggled)="list.toggleEditing()"
      (removeTapped)="list.remove($event)"
      (itemTapped)="selectPattern($event)"
      (addTapped)="addPattern()"
    >
      <ng-template let-pattern>
        @if (state.startingPattern() === pattern) {
          <ion-spinner name="dots" />
        } @else {
          <ion-icon aria-hidden="true" [icon]="icon" />
        }
      </ng-template>
    </ui-edit-grid>
  `,
  styles: `
    :host {
      display: block;
    }
    ion-icon,
    ion-spinner {
      width: 26px;
      height: 26px;
      font-size: 26px;
      color: var(--text-quiet);
    }
  `,
})
export class PatternGrid {
  protected readonly state = inject(ColorPickerState);
  private readonly ds = inject(DataService);
  private readonly newest = newestRecord();
  private readonly open = modalOpener();
  private readonly deleting = exclusiveRequest();
  private readonly say = inject(Say);
  private readonly stored = linkedSignal(() => this.state.record()?.patterns ?? []);
  private readonly allPatterns = computed(() =>
    withPresets(this.stored()).map((pattern) =>
      pattern.preset ? { ...pattern, name: this.say.translate(pattern.name) } : pattern,
    ),
  );
  protected readonly list = editableList(this.allPatterns, (patterns, ok, err) =>
    this.save(patterns, ok, err),
  );
  protected readonly maxPatterns = maxPatterns;
  protected readonly icon = pulseOutline;
  protected readonly isPreset = ({ preset }: LightPattern) => preset;

  /** Plays it, or deletes it at once while the patterns are edited. */
  protected selectPattern(pattern: LightPattern) {
    if (!this.list.isEditing()) return this.state.play(pattern);
    if (pattern.preset) return;
    const others = this.list.items().filter((one) => one !== pattern);
    this.deleting.send(
      (ok: Ok<unknown>, err) => this.save(others, ok, err),
      this.list.resetRemoved,
    );
  }

  protected async addPattern() {
    const { CreateLightPatternPage } = await import('./create-light-pattern.modal');
    const save = (pattern: LightPattern, ok: Ok<unknown>, err: Err) =>
      this.save([...this.allPatterns(), pattern], ok, err, withoutId);
    await this.open({ component: CreateLightPatternPage, componentProps: { save } });
  }

  private save(
    changed: LightPattern[],
    ok: Ok<unknown>,
    err: Err,
    prepare = (pattern: StoredPattern) => pattern,
  ) {
    const [light, old] = [this.state.record(), this.stored()];
    if (!light) return;
    storeMerged<StoredPattern>(
      [old, toStoredPatterns(changed)],
      (then) => this.newest.ofLight(light, ({ patterns = old }) => then(patterns)),
      (items, done, failed) => {
        const patterns = items.map(prepare);
        this.ds.postSaveLightPatterns({ id: stripCachePrefix(light._id), patterns }, done, failed);
      },
      (items, answer) => {
        // The cloud tells the ids of new ones.
        const told = (answer as Partial<SwitchAppliance> | undefined)?.patterns;
        const patterns = told?.length === items.length ? told : items.map(prepare);
        this.state.changeRecord({ patterns });
        this.stored.set(patterns);
        ok(answer);
      },
      err,
    );
  }
}
