/*
 * Edits one item's choice: a checkbox for taking part and, once ticked, the controls for its
 * deeds. The inputs are the only source of what is shown. Edits build a new list from `deeds` and
 * emit a whole `Choice`, which the parent must store and pass back. With an empty `start` there is
 * one power control beside the checkbox; otherwise each deed has its own row with a time, a power
 * control and a key that adds or removes.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { TranslatePipe } from '@ngx-translate/core';
import { add, remove } from 'ionicons/icons';
import { Say } from '../core/dialogs/say.service';
import { LevelSlider } from '../ui/level-slider';
import { TimeField } from '../ui/time-field';
import { DeedPower } from './deed-power';
import { LightLook } from './light-look';
import { Choice, Deed, Item, newDeed } from './scene-plan';
import { startText } from './start-text';

/** Whether an item takes part, and what it does: in a scene one thing, in a routine some at their times. */
@Component({
  selector: 'scenes-planned-item',
  imports: [
    DeedPower,
    IonButton,
    IonCheckbox,
    IonIcon,
    IonItem,
    LevelSlider,
    LightLook,
    TimeField,
    TranslatePipe,
  ],
  template: `
    @let own = item();
    @let chosen = !!choice()?.chosen;
    <ion-item [lines]="chosen ? 'none' : undefined">
      <ion-checkbox
        justify="start"
        labelPlacement="end"
        [checked]="chosen"
        (ionChange)="tick($event.detail.checked)"
        >{{ own.name }}</ion-checkbox
      >
      @if (!start()) {
        <scenes-deed-power
          slot="end"
          [name]="own.name"
          [kind]="own.kind"
          [on]="deeds()[0]!.on"
          [disabled]="!chosen"
          (turned)="change(0, { on: $event })"
        />
      }
    </ion-item>
    @if (chosen) {
      @if (own.output?.switch_type === 'regulator') {
        <div class="speed">
          {{ 'AppsForScenePage.fanSpeed' | translate }} <b>{{ step() }}</b>
          <ui-level-slider
            [label]="'AppsForScenePage.fanSpeedOf' | translate: own"
            [min]="1"
            [max]="own.output?.dimming_steps ?? 5"
            [value]="step()"
            [disabled]="!isEverOn()"
            (chosen)="dim($event)"
          />
        </div>
      }
      @for (deed of deeds(); track $index) {
        @let isLast = $last;
        @if (start()) {
          <ion-item lines="none">
            <ui-time-field
              #field
              [label]="own.name"
              [value]="deed.time ?? ''"
              (valueChange)="setTime($index, $event, field)"
            />
            <scenes-deed-power
              slot="end"
              [name]="own.name"
              [kind]="own.kind"
              [on]="deed.on"
              (turned)="change($index, { on: $event })"
            />
            <ion-button
              slot="end"
              fill="clear"
              [attr.aria-label]="
                (isLast ? 'AppsForScenePage.addTo' : 'AppsForScenePage.removeFrom') | translate: own
              "
              (click)="isLast ? addDeed() : removeDeed($index)"
            >
              <ion-icon
                slot="icon-only"
                aria-hidden="true"
                [icon]="isLast ? icons.add : icons.remove"
              />
            </ion-button>
          </ion-item>
        }
        @if (own.output?.switch_type === 'color' && deed.on) {
          <scenes-light-look
            [output]="own.output!"
            [deed]="deed"
            (changed)="change($index, $event)"
          />
        }
      }
    }
  `,
  styles: `
    :host {
      display: block;
      overflow: hidden;
      border-radius: var(--row-top, 0) var(--row-top, 0) var(--row-bottom, 0) var(--row-bottom, 0);
      background: var(--item-bg);
    }
    :host(:not(:last-child)) {
      border-bottom: 1px solid var(--hairline);
    }
    ion-item {
      --border-radius: 0;
      --inner-border-width: 0;
    }
    ion-checkbox {
      flex: 1;
      min-width: 0;
    }
    .speed {
      padding: 0 var(--space-4) var(--space-3);
    }
    b {
      float: inline-end;
      font-weight: 600;
    }
    ui-level-slider {
      margin-top: var(--space-1);
    }
    ion-button {
      width: var(--touch);
      margin-inline: 0 -12px;
      font-size: 18px;
    }
  `,
})
export class PlannedItem {
  readonly item = input.required<Item>();
  /**
   * May be undefined; the item then shows as unticked, with one default deed.
   */
  readonly choice = input<Choice>();
  /** When the routine starts, "07:05"; nothing in a scene. */
  readonly start = input('');
  readonly changed = output<Choice>();

  protected readonly icons = { add, remove };
  private readonly say = inject(Say);

  /**
   * Never empty: without known deeds it supplies a new one, which is why `deeds()[0]!` is sound
   * here and in the template. That default is not stored anywhere until a tick or an edit emits
   * it.
   */
  protected readonly deeds = computed((): readonly Deed[] => {
    const known = this.choice()?.deeds ?? [];
    return known.length ? known : [newDeed(this.item(), this.start())];
  });
  /**
   * Reading the first deed is enough after `dim`, which writes the same step to all. Without a
   * step it falls back to 1, the slider's minimum.
   */
  protected readonly step = computed(() => this.deeds()[0]!.step ?? 1);
  /**
   * The slider is disabled only if no deed turns the item on: deeds of off, on, off keep it
   * usable.
   */
  protected readonly isEverOn = computed(() => this.deeds().some(({ on }) => on));

  /** What was chosen before comes back with the tick. */
  protected tick = (chosen: boolean) => this.changed.emit({ chosen, deeds: this.deeds() });

  /**
   * Deeds have no id, so `at` must be a position in the current list. With two deeds, `change(1, {
   * on: false })` keeps the first object and replaces the second with a merged copy.
   */
  protected change = (at: number, changes: Partial<Deed>) =>
    this.put(this.deeds().map((deed, place) => (place === at ? { ...deed, ...changes } : deed)));

  /** All deeds of a dimmer share its level. */
  protected dim = (step: number) => this.put(this.deeds().map((deed) => ({ ...deed, step })));

  /**
   * Appends a deed made for the routine's start and gives it the first deed's step, so that a
   * dimmer keeps one level. If there is no step, the new deed stays as `newDeed` made it.
   */
  protected addDeed() {
    const { step } = this.deeds()[0]!;
    const deed = newDeed(this.item(), this.start());
    this.put([...this.deeds(), step ? { ...deed, step } : deed]);
  }

  /**
   * The template offers removal on every row but the last, where the key adds instead, so at least
   * one deed remains.
   */
  protected removeDeed = (at: number) => this.put(this.deeds().filter((_, place) => place !== at));

  protected setTime(at: number, time: string, field: TimeField) {
    const start = this.start();
    // Compares text, which follows the clock only because both times are zero-padded: with a start
    // of "07:05", "07:05" passes and "06:59" is refused. A time after midnight, such as "01:00"
    // for a start of "22:00", is refused too, and so is an empty one.
    if (time >= start) return this.change(at, { time });
    const values = { time: startText(start) };
    this.say.alert('AppsForScenePage.wrongTime', 'AppsForScenePage.errorText', values);
    // The refused time was not emitted, so the deed's own binding has no new value with which to
    // correct the field. It is set directly, to the routine's start and not to the deed's earlier
    // time.
    field.value.set(start);
  }

  /**
   * `chosen: true` fits all callers: the deed controls are disabled or absent while the item is
   * unticked.
   */
  private put = (deeds: readonly Deed[]) => this.changed.emit({ chosen: true, deeds });
}
