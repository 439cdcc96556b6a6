/*
 * Shows a light's own patterns together with the presets, plays a tapped one and lets the user add
 * or delete his own. The list flows one way: from the record in ColorPickerState through `stored`
 * and `allPatterns` into `list`. Every change goes through `save`, which writes the new patterns
 * back to that record, and the grid follows from there. The state also tells which pattern is
 * starting, and the template shows a spinner on it.
 */
import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { pulseOutline } from 'ionicons/icons';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { stripCachePrefix } from '../core/utils/record-ids';
import { SwitchAppliance } from '../core/model/device';
import { Err, Ok } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { EditGrid } from '../ui/edit-grid';
import { editableList, listEdit } from './editable-list';
import { LightPattern, withPresets, StoredPattern, toStoredPatterns } from './light-patterns';
import { ColorPickerState } from './color-picker-state';

/**
 * Presets count too, as the template compares it with the whole list.
 */
const maxPatterns = 8;
/**
 * Drops all other fields, among them `_id`. Used when a pattern is added; deleting sends the
 * remaining ones as they are.
 */
const withoutId = ({ name, pattern }: StoredPattern): StoredPattern => ({ name, pattern });

/** The patterns of a light. */
@Component({
  selector: 'lights-pattern-grid',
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
  private readonly records = inject(HomeRecords);
  private readonly open = modalOpener();
  private readonly deleting = exclusiveRequest();
  private readonly say = inject(Say);
  private readonly stored = computed(() => this.state.record()?.patterns ?? []);
  /**
   * A preset's name is a translation key, so a translated copy is shown and the preset itself
   * stays unchanged. The user's own patterns pass through with the name he gave them.
   */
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

  /** Plays the pattern, or deletes it in edit mode. */
  protected selectPattern(pattern: LightPattern) {
    if (!this.list.isEditing()) return this.state.play(pattern);
    // Presets are not part of the light's record, so there is nothing to delete.
    if (pattern.preset) return;
    // Compares by identity, so another pattern with the same name and steps stays.
    const others = this.list.items().filter((other) => other !== pattern);
    this.deleting.send(
      (ok: Ok<unknown>, err) => this.save(others, ok, err),
      this.list.resetRemoved,
    );
  }

  protected async addPattern() {
    const { CreateLightPatternPage } = await import('./create-light-pattern.modal');
    // The modal gets this function and passes its own callbacks, so it learns how the request
    // ended while it is still open.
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
    const light = this.state.record();
    if (!light) return;
    const id = stripCachePrefix(light._id);
    // Both lists have to be in stored form: `stored` is without presets, but `changed` comes from
    // the displayed list and is converted first. `prepare` is applied last, just before sending.
    const edit = listEdit(
      this.stored(),
      toStoredPatterns(changed),
      ({ patterns }: SwitchAppliance) => patterns,
      (cloud, items, ...callbacks) =>
        cloud.postSaveLightPatterns({ id, patterns: items.map(prepare) }, ...callbacks),
    );
    this.records.save(
      'switches',
      id,
      edit,
    )((patterns) => {
      // Prepares the patterns once more, so the record here matches what was sent. After an
      // addition they have no ids until the refresh below brings them.
      this.state.changeRecord({ patterns: patterns.map(prepare) });
      // The cloud has given new patterns their ids.
      this.records.refresh(['devices']);
      ok(patterns);
    }, err);
  }
}
