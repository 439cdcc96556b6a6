/*
 * Animates the button's background through the colours of `steps` while `isPlaying` is true. An
 * effect starts a browser animation from the frames of `keyframes` and, if somebody listens,
 * reports its progress on each frame. A change of the inputs it read cancels both and starts
 * afresh.
 */
import { afterRenderEffect, Component, ElementRef, input, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { pause, play } from 'ionicons/icons';
import { PatternStep } from './light-patterns';

/**
 * Precedes the first loop only; later loops follow without a gap.
 */
const delayMs = 400;

/** A round button that plays a pattern's colours in a loop. */
@Component({
  selector: 'lights-pattern-preview',
  imports: [IonIcon],
  template: `
    <button #circle type="button" [attr.aria-label]="label()" [attr.aria-pressed]="isPlaying()">
      <ion-icon aria-hidden="true" [icon]="isPlaying() ? icons.pause : icons.play" />
    </button>
  `,
  styles: `
    :host {
      display: block;
    }
    button {
      display: grid;
      place-items: center;
      width: min(300px, 100%);
      aspect-ratio: 1;
      margin: 0 auto;
      border-radius: 50%;
      background: radial-gradient(closest-side, rgb(16 16 16 / 55%), transparent) var(--item-bg);
      color: #fff;
    }
    ion-icon {
      padding: 16px;
      border-radius: 50%;
      background: var(--body-bg);
      font-size: 32px;
    }
  `,
})
export class PatternPreview {
  readonly label = input('');
  /** A new array restarts the animation. */
  readonly steps = input<readonly PatternStep[]>([]);
  readonly isPlaying = input(false);
  /** Called on each frame with the progress of the current loop, from 0 to 1. */
  readonly onProgress = input<(progress: number) => void>();

  protected readonly icons = { pause, play };
  private readonly circle = viewChild.required<ElementRef<HTMLElement>>('circle');

  constructor() {
    // Runs after rendering, because the button must exist before it can be animated.
    afterRenderEffect((onCleanup) => {
      const steps = this.steps();
      const onProgress = this.onProgress();
      // Without steps `keyframes` would fail, as it reads the last one's colour.
      if (!this.isPlaying() || !steps.length) return;
      const animation = this.circle().nativeElement.animate(keyframes(steps), {
        delay: delayMs,
        duration: steps.reduce((sum, { duration }) => sum + duration, 0),
        iterations: Infinity,
      });
      let frame = 0;
      const reportProgress = () => {
        // During the delay the progress is null and is reported as 0.
        onProgress?.(animation.effect?.getComputedTiming().progress ?? 0);
        frame = requestAnimationFrame(reportProgress);
      };
      if (onProgress) reportProgress();
      // The animation repeats forever, so it has to be cancelled here; that also gives the button
      // its own background back.
      onCleanup(() => {
        cancelAnimationFrame(frame);
        animation.cancel();
      });
    });
  }
}

/** Keyframes that hold each colour for its duration, without transitions. */
function keyframes(steps: readonly PatternStep[]): Keyframe[] {
  const total = steps.reduce((sum, { duration }) => sum + duration, 0);
  let passed = 0;
  // Each colour starts where the ones before it end: durations of 300 and 100 give offsets 0 and
  // 0.75. 'step-end' keeps it until the next frame.
  const frames = steps.map(({ color, duration }) => {
    const offset = passed / total;
    passed += duration;
    return { offset, easing: 'step-end', backgroundColor: color };
  });
  // Ends the loop on the last colour; without this frame the browser would use the button's own
  // background as the end.
  return [...frames, { offset: 1, backgroundColor: steps.at(-1)!.color }];
}
