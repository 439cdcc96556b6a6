/*
 * Draws one routine as a button from its inputs alone. There is no output: a click bubbles from
 * the button to the host element, where a parent can listen for it. An inactive routine gets the
 * class `paused`, which dims the name and the bar but hides nothing.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { bulbOutline } from 'ionicons/icons';
import { tolvanesTimeToString } from '../core/utils/time';
import { SceneRecord } from '../core/model/scene';

/** Shows a routine's name, start time, progress today and number of appliances. */
@Component({
  selector: 'scenes-routine-tile',
  imports: [IonIcon],
  template: `
    <button type="button" class="tile" [class.paused]="!isActive()">
      <span class="track"><i [style.width.%]="progress()"></i></span>
      <span class="name">{{ name() }}</span>
      <span class="start">{{ startText() }}</span>
      <span class="count"><ion-icon aria-hidden="true" [icon]="bulb" /> {{ count() }}</span>
    </button>
  `,
  styles: `
    :host {
      display: grid;
      min-width: 0;
    }
    button {
      min-width: 0;
      padding: var(--small-padding, 12px);
      font: var(--type-small);
      color: var(--text-quiet);
      text-align: start;

      &:active {
        background: var(--surface-pressed);
      }
    }
    .track {
      flex: none;
      overflow: hidden;
      height: 4px;
      margin-bottom: 10px;
      border-radius: var(--radius-round);
      background: var(--surface-pressed);
    }
    i {
      display: block;
      height: 100%;
      background: var(--text);
    }
    .name {
      display: -webkit-box;
      overflow: hidden;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
      font: var(--type-label);
      color: var(--text);
      overflow-wrap: anywhere;
    }
    .start {
      margin-top: 2px;
    }
    .count {
      margin-top: auto;
    }
    ion-icon {
      font-size: 17px;
      vertical-align: -3px;
    }
    .paused {
      .name {
        color: var(--text-disabled);
      }
      i {
        background: var(--ring-off);
      }
    }
  `,
})
export class RoutineTile {
  readonly name = input('');
  /**
   * Defaults to false, so a tile looks paused unless the parent says otherwise.
   */
  readonly isActive = input(false);
  /**
   * A percentage that becomes the width of the bar: 33.3 fills a third of the track. Anything
   * above 100 is clipped by the track.
   */
  readonly progress = input(0);
  readonly count = input(0);
  readonly startTime = input<Pick<SceneRecord, 'hour' | 'mins'>>({});

  protected readonly bulb = bulbOutline;
  /**
   * Packs the time as hours times 100 plus minutes, not as a count of minutes: 7 and 5 become 705,
   * 13 and 5 become 1305. Missing parts count as 0, so an empty `startTime` is formatted as 0 and
   * not left blank.
   */
  protected readonly startText = computed(() => {
    const { hour = 0, mins = 0 } = this.startTime();
    return tolvanesTimeToString(100 * hour + mins);
  });
}
