/*
 * Shows a sheet with a slider for the number that a sensor's reading is compared with. The sensor
 * input decides everything that differs between sensors: range, unit, picture, end icons and the
 * translated name, each derived by a signal. The slider writes its position into one signal while
 * it is dragged and again on release, and that signal drives the picture's brightness and the
 * number above it. The sheet ends through the closer, with the chosen number from the action
 * button and without one from the back button.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronBack, snowOutline, sunnyOutline, waterOutline } from 'ionicons/icons';
import { TriggerSource, WorkflowTriggerConfig } from '../core/automation/triggers';
import { modalCloser, setModalLabel } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { ActionButton } from '../ui/action-button';
import { LevelSlider } from '../ui/level-slider';

/** Icons at both ends of the slider. */
const endIcons: Partial<Record<TriggerSource, [low: string, high: string]>> = {
  temperature: [snowOutline, sunnyOutline],
  humidity: [waterOutline, waterOutline],
};

/** Chooses the threshold of a trigger; returns undefined if none was chosen. */
@Component({
  selector: 'page-trigger-value-sheet',
  imports: [ActionButton, IonIcon, LevelSlider, TranslatePipe],
  template: `
    <header>
      <button type="button" [attr.aria-label]="'common.back' | translate" (click)="close()">
        <ion-icon aria-hidden="true" [flipRtl]="true" [icon]="chevronBack" />
      </button>
      <h1>{{ 'TriggerValueSheetPage.title' | translate: { sensor: name() } }}</h1>
    </header>
    <p class="quiet">
      {{ 'TriggerValueSheetPage.head' | translate: { sensor: name(), unit: config().unit } }}
    </p>
    <figure>
      <img
        alt=""
        width="358"
        height="150"
        [src]="'assets/img/workflow-triggers/' + sensor() + '.svg'"
        [style.filter]="'brightness(' + ((chosen() ?? 0) + 15) + '%)'"
      />
      @if (chosen(); as chosen) {
        <output>{{ chosen }}</output>
      }
    </figure>
    <div>
      <ion-icon class="low" aria-hidden="true" [icon]="endIcons()[0]" />
      <ui-level-slider
        kind="position"
        [label]="name()"
        [min]="config().range!.min"
        [max]="config().range!.max"
        [value]="chosen() ?? 0"
        (dragged)="chosen.set($event)"
        (released)="chosen.set($event)"
      />
      <ion-icon class="high" aria-hidden="true" [icon]="endIcons()[1]" />
    </div>
    <ui-action-button [label]="'common.okay' | translate" (click)="close(chosen())" />
  `,
  styles: `
    :host {
      display: block;
      padding: var(--space-2) var(--space-4) calc(var(--space-3) + env(safe-area-inset-bottom));
    }
    header {
      display: flex;
      align-items: center;
    }
    button {
      width: var(--touch);
      height: var(--touch);
      margin-inline-start: -12px;
      background: none;
      font-size: 26px;
      color: var(--text);
    }
    h1 {
      margin: 0;
      font: var(--type-page);
    }
    p {
      margin: var(--space-2) 0 var(--space-3);
    }
    figure {
      position: relative;
      margin: 0 0 var(--space-4);
    }
    img {
      display: block;
      width: 100%;
      height: min(150px, 30vh);
      border-radius: var(--radius-tile);
      object-fit: cover;
    }
    output {
      position: absolute;
      inset-block-start: 12px;
      inset-inline-end: 12px;
      min-width: 76px;
      padding: 4px 16px;
      border-radius: var(--radius-round);
      background: var(--body-bg);
      font: 600 34px/1.3 var(--font);
      text-align: center;
    }
    div {
      display: flex;
      align-items: center;
      gap: var(--space-3);
      color: var(--text-quiet);
    }
    .low {
      font-size: 20px;
    }
    .high {
      font-size: 26px;
    }
    ion-icon {
      flex: none;
    }
  `,
})
export class TriggerValueSheetPage {
  /**
   * Also names the picture: its file in assets/img/workflow-triggers must be called like the
   * source, with the ending .svg.
   */
  readonly sensor = input.required<TriggerSource>();
  readonly value = input<number>();

  /**
   * Starts with the value input and returns to it whenever that input changes; between such
   * changes the slider overwrites it. Without a value it stays undefined, which is not the same as
   * 0: the slider then stands at 0, yet the action button returns undefined until the slider has
   * reported a position. The picture's brightness is this number plus 15 percent, so 40 gives
   * brightness(55%), and the lowest setting still leaves the picture visible at 15%.
   */
  protected readonly chosen = linkedSignal(() => this.value());
  /**
   * The template reads config().range with a non-null assertion. The sheet must therefore be
   * opened just for sources whose configuration has a range, since reading min of undefined would
   * stop the rendering.
   */
  protected readonly config = computed(() => WorkflowTriggerConfig[this.sensor()]);
  /**
   * Sources without an entry in the constant of the same name get the sun at both ends. The styles
   * draw the low icon at 20px and the high one at 26px, so a pair of equal icons still shows which
   * end is more.
   */
  protected readonly endIcons = computed(
    () => endIcons[this.sensor()] ?? [sunnyOutline, sunnyOutline],
  );
  /**
   * Templates reach class members but not imports, hence this field.
   */
  protected readonly chevronBack = chevronBack;
  protected readonly close = modalCloser();

  private readonly say = inject(Say);
  protected readonly name = computed(() => this.say.translate(`Trigger.${this.sensor()}`));

  /**
   * The label is passed as a function because sensor is a required input, and Angular throws if
   * such an input is read while the constructor runs. The text is the same as that of the heading.
   */
  constructor() {
    setModalLabel(() => this.say.translate('TriggerValueSheetPage.title', { sensor: this.name() }));
  }
}
