/*
 * Renders one checkbox per user and keeps the ticks in a set that the parent binds two-way. A tap
 * goes through `toggle` into the model, from which the template derives the checked state again.
 * The owner's box is disabled and is checked whether or not the set has their id.
 */
import { Component, input, model } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { toggleInSet } from '../core/utils/values';
import { HomeMember } from '../core/model/home';

/** Checkboxes for the users who can see a camera. Header and further items are projected. */
@Component({
  selector: 'cameras-user-checkboxes',
  imports: [IonCheckbox, IonItem, IonList],
  template: `
    <ion-list>
      <ng-content select="ion-list-header" />
      @for (user of users(); track user._id) {
        <ion-item>
          <ion-checkbox
            justify="start"
            labelPlacement="end"
            [checked]="user._id === owner() || selectedIds().has(user._id)"
            [disabled]="user._id === owner()"
            (ionChange)="toggle(user._id, $event.detail.checked)"
            >{{ user.name }}</ion-checkbox
          >
        </ion-item>
      }
      <ng-content />
    </ion-list>
  `,
})
export class UserCheckboxes {
  readonly users = input.required<Pick<HomeMember, '_id' | 'name'>[]>();
  /** Always checked. */
  readonly owner = input<string>();
  /**
   * Showing the owner as checked adds nothing here: with an empty set, the owner's box is ticked
   * and the model stays empty.
   */
  readonly selectedIds = model.required<ReadonlySet<string>>();

  protected toggle = (id: string, isSelected: boolean) =>
    this.selectedIds.update((ids) => toggleInSet(ids, id, isSelected));
}
