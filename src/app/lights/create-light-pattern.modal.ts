/*
 * Builds a light pattern from coloured steps and hands it to the opener's save function. The modal
 * shows either the step editor or the timeline with its preview, depending on one signal. The
 * editor works on a draft step that enters the list only when applied, and the preview runs on the
 * list as it was when started. The preview reports its progress back, which moves a playhead along
 * the timeline. Saving asks for a name first and closes the modal once the request has succeeded.
 */
import { Component, computed, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { Err, Ok } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { ActionButton } from '../ui/action-button';
import { askText } from '../ui/prompts/ask-text';
import { LevelSlider } from '../ui/level-slider';
import { LightDot } from '../ui/light-dot';
import { ModalHeader } from '../ui/modal-header';
import { pickFromActionSheet } from '../ui/prompts/pick-from-action-sheet';
import { Row } from '../ui/row';
import { ColourWheel } from './colour-wheel';
import { LightPattern, PatternStep } from './light-patterns';
import { PatternPreview } from './pattern-preview';

/**
 * The duration is in milliseconds.
 */
const defaultStep: PatternStep = { color: '#ffffff', duration: 1000 };
/**
 * The ruler's cells are 1.9cm wide in the styles below; change both together, or the steps no
 * longer line up with the seconds.
 */
const cmPerSecond = 1.9;
/**
 * A step of 2500 ms is 2.5 * 1.9 = 4.75 cm wide.
 */
const widthOf = ({ duration }: PatternStep) => (duration / 1000) * cmPerSecond;

/** Creates a light pattern: colours with durations on a timeline. */
@Component({
  selector: 'page-create-light-pattern',
  imports: [
    ActionButton,
    ColourWheel,
    IonButton,
    IonContent,
    IonList,
    LevelSlider,
    LightDot,
    ModalHeader,
    PatternPreview,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'CreateLightPatternPage.title' | translate" />
    <ion-content class="narrow">
      @if (stepEditor(); as editor) {
        <lights-colour-wheel
          [label]="'CreateLightPatternPage.color' | translate"
          [colour]="editedStep().color"
          (picked)="changeStep({ color: $event })"
        />
        <div class="section-heading">
          <h2>{{ 'CreateLightPatternPage.addColor' | translate }}</h2>
          <ion-button fill="clear" (click)="closeStepEditor()">
            {{ 'common.cancel' | translate }}
          </ion-button>
        </div>
        <ion-list>
          <ui-row [label]="'CreateLightPatternPage.color' | translate">
            <ui-light-dot slot="end" [colour]="editedStep().color" />
          </ui-row>
          <ui-row
            [label]="'CreateLightPatternPage.duration' | translate"
            [value]="
              'CreateLightPatternPage.seconds'
                | translate: { seconds: editedStep().duration / 1000 }
            "
          />
        </ion-list>
        <ui-level-slider
          kind="position"
          [label]="'CreateLightPatternPage.duration' | translate"
          [min]="100"
          [max]="5000"
          [step]="100"
          [value]="editedStep().duration"
          (dragged)="changeStep({ duration: $event })"
        />
        <ui-action-button
          [label]="
            (editor.index === undefined
              ? 'CreateLightPatternPage.add'
              : 'CreateLightPatternPage.update'
            ) | translate
          "
          (click)="applyStep(editor.index)"
        />
      } @else {
        <lights-pattern-preview
          [label]="'CreateLightPatternPage.preview' | translate"
          [steps]="previewedSteps() ?? []"
          [isPlaying]="!!previewedSteps()"
          [onProgress]="movePlayhead"
          (click)="togglePreview()"
        />
        <div #timeline class="line">
          <div class="steps">
            @for (step of steps(); track step) {
              <button
                type="button"
                [style.width.cm]="widthOf(step)"
                [style.background-color]="step.color"
                [attr.aria-label]="
                  'CreateLightPatternPage.step'
                    | translate: { color: step.color, seconds: step.duration / 1000 }
                "
                (click)="editStep($index)"
              ></button>
            }
          </div>
          <div class="ruler" aria-hidden="true">
            @for (second of seconds; track second) {
              <span>{{ second }}</span>
            }
          </div>
          <i #playhead></i>
        </div>
        <ui-action-button
          kind="secondary"
          [label]="'+ ' + ('CreateLightPatternPage.addColor' | translate)"
          (click)="openStepEditor()"
        />
        <ui-action-button
          [label]="'CreateLightPatternPage.savePattern' | translate"
          [disabled]="steps().length < 2"
          [busy]="saving.busy()"
          (click)="savePattern()"
        />
      }
    </ion-content>
  `,
  styles: `
    :host {
      --track: var(--surface-key);
    }
    lights-colour-wheel,
    lights-pattern-preview {
      margin-top: var(--space-4);
    }
    .line {
      position: relative;
      margin: var(--space-6) 0;
      padding-bottom: var(--space-2);
      overflow-x: auto;
      direction: ltr;
    }
    .steps,
    .ruler {
      display: flex;
      width: max-content;
    }
    .steps {
      height: 72px;
    }
    .steps button {
      flex: none;
      padding: 0;
      border: 1px solid var(--body-bg);
      border-radius: 8px;
      box-shadow: inset 0 0 24px rgb(16 16 16 / 45%);
    }
    .ruler span {
      width: 1.9cm;
      padding: 6px 4px 0 0;
      border-inline-end: 1px solid var(--ring-off);
      font: var(--type-tiny);
      color: var(--text-quiet);
      text-align: end;
    }
    i {
      position: absolute;
      top: 0;
      left: 0;
      width: 2px;
      height: 100%;
      background: var(--text);
      pointer-events: none;
    }
  `,
})
export class CreateLightPatternPage {
  /**
   * A function instead of an output, because the modal has to learn through ok and err how the
   * request ended.
   */
  readonly save = input.required<(pattern: LightPattern, ok: Ok<unknown>, err: Err) => void>();

  /**
   * Arrays and steps are replaced, not mutated. The template tracks steps by identity, so each
   * entry has to be an object of its own, even if two look the same.
   */
  protected readonly steps = signal<readonly PatternStep[]>([]);
  /** Open while a step is added (without `index`) or edited. */
  protected readonly stepEditor = signal<{ index?: number } | undefined>({});
  /**
   * The draft behind the editor's controls; the list is untouched until applyStep.
   */
  protected readonly editedStep = signal(defaultStep);
  /** The steps shown by the running preview. */
  protected readonly previewedSteps = signal<readonly PatternStep[] | undefined>(undefined);
  protected readonly saving = exclusiveRequest();
  /**
   * The ruler's labels, 1 to 30.
   */
  protected readonly seconds = Array.from({ length: 30 }, (_, index) => index + 1);
  protected readonly widthOf = widthOf;

  /**
   * Undefined while the step editor is open, since the timeline is then not rendered; the same
   * goes for the playhead.
   */
  private readonly timeline = viewChild<ElementRef<HTMLElement>>('timeline');
  private readonly playhead = viewChild<ElementRef<HTMLElement>>('playhead');
  /**
   * Length of the previewed steps on the timeline, 0 without a preview. Steps of 1000 and 3000 ms
   * give 1.9 + 5.7 = 7.6 cm.
   */
  private readonly widthCm = computed(() =>
    (this.previewedSteps() ?? []).reduce((sum, step) => sum + widthOf(step), 0),
  );
  private readonly close = modalCloser();
  private readonly ask = askText();
  private readonly pick = pickFromActionSheet();
  private readonly say = inject(Say);

  /**
   * Merges one control's change into a new object: a new duration keeps the colour, and
   * defaultStep, which is the first draft, stays unchanged.
   */
  protected changeStep = (changes: Partial<PatternStep>) =>
    this.editedStep.update((step) => ({ ...step, ...changes }));

  /**
   * Without an index the editor adds a step. The check is against undefined because 0 is the index
   * of the first step.
   */
  protected openStepEditor(index?: number) {
    // The editor takes the place of the preview, so the preview is stopped and does not resume
    // when the editor closes.
    this.previewedSteps.set(undefined);
    this.stepEditor.set(index === undefined ? {} : { index });
  }

  protected closeStepEditor = () => this.stepEditor.set(undefined);

  /**
   * The template passes undefined for a new step, which selects the default: the index is then the
   * length, both slices leave the list whole and the draft is appended. With index 1 of three
   * steps, the draft replaces the middle one.
   */
  protected applyStep(index = this.steps().length) {
    this.steps.update((steps) => [
      ...steps.slice(0, index),
      this.editedStep(),
      ...steps.slice(index + 1),
    ]);
    // A fresh copy, so that two steps added without any change are still different objects for the
    // template's tracking.
    this.editedStep.set({ ...defaultStep });
    this.stepEditor.set(undefined);
  }

  protected async editStep(index: number) {
    const choice = await this.pick(
      [
        { label: this.say.translate('common.edit'), value: 'edit' },
        { label: this.say.translate('common.delete'), value: 'delete' },
      ],
      this.say.translate('CreateLightPatternPage.editDelete'),
    );
    if (choice === 'delete') this.steps.update((steps) => steps.toSpliced(index, 1));
    // Ends here after a deletion and when the sheet was closed without a choice.
    if (choice !== 'edit') return;
    // Loads the draft before the editor opens, as a copy, so that cancelling leaves the step as it
    // was.
    this.editedStep.set({ ...this.steps()[index]! });
    this.openStepEditor(index);
  }

  protected togglePreview() {
    const { length } = this.steps();
    // Stops a running preview; otherwise starts one, unless there are no steps. Holding the
    // current array is enough as a snapshot, because later changes to the steps create a new one.
    this.previewedSteps.update((steps) => (steps || !length ? undefined : this.steps()));
  }

  /** Moves the playhead and scrolls the timeline with it. */
  protected readonly movePlayhead = (progress: number) => {
    // Progress can be reported when the timeline is not rendered; it is then ignored.
    const timeline = this.timeline()?.nativeElement;
    const playhead = this.playhead()?.nativeElement;
    if (!timeline || !playhead) return;
    // Progress is a fraction of the whole length: 0.5 of 7.6 cm puts the playhead at 3.8 cm.
    playhead.style.left = `${progress * this.widthCm()}cm`;
    // Keeps the playhead in the middle of the visible part. Near the start the result is negative,
    // which the browser treats as 0. The style must be set first, as offsetLeft is read from the
    // new layout.
    timeline.scrollLeft = playhead.offsetLeft - timeline.clientWidth / 2;
  };

  protected async savePattern() {
    const name = await this.ask({
      head: 'CreateLightPatternPage.patternName',
      text: 'CreateLightPatternPage.patternNameDesc',
      placeholder: 'CreateLightPatternPage.patternName2',
      ok: 'common.save',
    });
    // No name was given, so nothing is sent and the modal stays open with its steps.
    if (name === undefined) return;
    const pattern = { name, preset: false, pattern: [...this.steps()] };
    // Closing is left to the success callback, so a failed request keeps the pattern on screen for
    // another try.
    this.saving.send(
      (ok: Ok<unknown>, err) => this.save()(pattern, ok, err),
      () => this.close(0),
    );
  }
}
