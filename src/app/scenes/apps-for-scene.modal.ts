/*
 * Finds the room by its id among the choices and arranges its items in groups: the switches of
 * each device, then the curtains of the whole room, then the remotes. Each row reads its choice
 * from the shared SceneChoices and writes changes straight back, so closing the dialog has nothing
 * left to save. Groups are rendered as the user scrolls.
 */
import { Component, computed, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { scrollRows, ListEnd } from '../ui/scroll-rows';
import { ModalHeader } from '../ui/modal-header';
import { SceneItemRow } from './scene-item-row';
import { SceneChoices } from './scene-choices';
import { SceneItem } from './scene-items';

/**
 * Drops items whose name is empty or missing. It is applied to switches and remotes but not to
 * curtains.
 */
const withNames = (items: SceneItem[]) => items.filter(({ name }) => name);

/** Chooses what a scene or routine does in one room; choices apply immediately. */
@Component({
  selector: 'page-apps-for-scene',
  imports: [IonContent, IonList, IonListHeader, ListEnd, ModalHeader, SceneItemRow, TranslatePipe],
  template: `
    <ui-modal-header
      closeLabel="AppsForScenePage.ok"
      [title]="'AppsForScenePage.title' | translate"
      [result]="0"
    />
    <ion-content class="narrow">
      @for (group of groups.rows(); track $index) {
        <ion-list>
          @if (group.head) {
            <ion-list-header>{{ group.head | translate: group }}</ion-list-header>
          }
          @for (item of group.items; track item.id) {
            <scenes-item-row
              [item]="item"
              [startTime]="choices().startTime()"
              [choice]="choices().choiceFor(item)"
              (changed)="choices().choose(item, $event)"
            />
          }
        </ion-list>
      } @empty {
        <p class="quiet">{{ 'AppsForScenePage.numberInRoom' | translate }}</p>
      }
      @if (groups.hasMore()) {
        <ui-list-end (approached)="groups.renderMore()" />
      }
    </ion-content>
  `,
})
export class AppsForScenePage {
  readonly roomId = input.required<string>();
  readonly choices = input.required<SceneChoices>();

  private readonly allGroups = computed(() => {
    const room = this.choices()
      .rooms()
      .find(({ id }) => id === this.roomId());
    // An unknown room gives no groups, so the template shows its empty text instead of failing.
    if (!room) return [];
    // Curtains are gathered across devices into one list, so two drivers with one curtain each
    // give a single group of two.
    const curtains = room.devices.flatMap(({ items }) =>
      items.filter(({ kind }) => kind === 'curtains'),
    );
    // A device with one named switch, one unnamed switch and a curtain yields a group of one
    // switch, and its curtain joins the shared group. A curtain driver's switches get no heading.
    // The final filter removes empty groups, so no heading stands alone.
    return [
      ...room.devices.map(({ name, isCurtainDriver, items }) => ({
        head: isCurtainDriver ? '' : 'AppsForScenePage.switchesPresent',
        device: name,
        items: withNames(items.filter(({ kind }) => kind === 'switches')),
      })),
      { head: 'AppsForScenePage.allCurtains', device: '', items: curtains },
      { head: 'AppsForScenePage.remotes', device: '', items: withNames(room.remotes) },
    ].filter(({ items }) => items.length);
  });
  protected readonly groups = scrollRows(this.allGroups);
}
