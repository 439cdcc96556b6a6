import { afterRenderEffect, Component, ElementRef, input, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { pause, play } from 'ionicons/icons';
import { PatternStep } from './light-patterns';

const delayMs = 400;

/** A circle that glows in the colours of a pattern, again and again; a tap is to start or stop it. */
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
  /** A new list begins anew; a change within it is not seen. */
  readonly steps = input<readonly PatternStep[]>([]);
  readonly isPlaying = input(false);
  /** Hears with each frame how much of one pass is over, from 0 to 1. */
  readonly onProgress = input<(progress: number) => void>();

  protected readonly icons = { pause, play };
  private readonly circle = viewChild.required<ElementRef<HTMLElement>>('circle');

  constructor() {
    afterRenderEffect((whenOver) => {
      const [steps, follow] = [this.steps(), this.onProgress()];
      if (!this.isPlaying() || !steps.length) return;
      const animation = this.circle().nativeElement.animate(keyframes(steps), {
        delay: delayMs,
        duration: steps.reduce((sum, { duration }) => sum + duration, 0),
        iterations: Infinity,
      });
      let frame = 0;
      const tell = () => {
        follow?.(animation.effect?.getComputedTiming().progress ?? 0);
        frame = requestAnimationFrame(tell);
      };
      if (follow) tell();
      whenOver(() => {
        cancelAnimationFrame(frame);
        animation.cancel();
      });
    });
  }
}

/** Each colour is held for its duration and gives way to the next at once. */
function keyframes(steps: readonly PatternStep[]): Keyframe[] {
  const total = steps.reduce((sum, { duration }) => sum + duration, 0);
  let passed = 0;
  const frames = steps.map(({ color, duration }) => {
    const offset = passed / total;
    passed += duration;
    return { offset, easing: 'step-end', backgroundColor: color };
  });
  return [...frames, { offset: 1, backgroundColor: steps.at(-1)!.color }];
}
