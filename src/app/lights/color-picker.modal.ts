/*
 * Modal that controls one light or a group of lights by colour, white brightness or colour
 * temperature. ngOnInit hands the inputs to ColorPickerState, which picks the tabs; from then on
 * the template reads the state's signals and returns the user's choices to it, and the state sends
 * the commands. Only the colour of a mood being added is held here, and while it is set the wheel
 * edits it instead of the light.
 */
import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { TranslatePipe } from '@ngx-translate/core';
import { LiveSwitch } from '../core/devices/live-device';
import { closeModalWhenGone } from '../core/dialogs/modal-opener';
import { GroupControl } from '../core/model/device';
import { ModalHeader } from '../ui/modal-header';
import { BrightnessControl } from './brightness-control';
import { ColourWheel } from './colour-wheel';
import { GroupMembers } from './group-members';
import { GroupPower } from './group-power';
import { LightTab } from './light-tabs';
import { LightPower } from './light-power';
import { MoodGrid } from './mood-grid';
import { PatternPreview } from './pattern-preview';
import { PatternGrid } from './pattern-grid';
import { ColorPickerState } from './color-picker-state';
import { parseKelvin, kelvinText } from './temperature';
import { ColorTempDial, DialedTemperature } from './color-temp-dial';

/**
 * The Record type makes the compiler demand a label for each LightTab.
 */
const tabLabels: Record<LightTab, string> = {
  colors: 'ColorPickerPage.color',
  white: 'ColorPickerPage.white',
  www: 'ColorPickerPage.warmWhite',
};

/** Controls a light or a group of lights. */
@Component({
  selector: 'page-color-picker',
  imports: [
    BrightnessControl,
    ColorTempDial,
    ColourWheel,
    GroupMembers,
    GroupPower,
    IonContent,
    IonSegment,
    IonSegmentButton,
    LightPower,
    ModalHeader,
    MoodGrid,
    PatternPreview,
    PatternGrid,
    TranslatePipe,
  ],
  providers: [ColorPickerState],
  template: `
    <ui-modal-header
      [title]="(group() ? 'ColorPickerPage.groupTitle' : 'ColorPickerPage.title') | translate"
      [subtitle]="group()?.name ?? ''"
    />
    <ion-content class="narrow">
      @if (hasColours() && state.tabs().length) {
        <ion-segment [value]="state.tab()" (ionChange)="segmentChanged($event.detail.value)">
          @for (tab of state.tabs(); track tab) {
            <ion-segment-button [value]="tab">{{ tabLabels[tab] | translate }}</ion-segment-button>
          }
        </ion-segment>
      }
      @if (group(); as group) {
        <lights-group-power [kind]="group.group_type" />
      } @else if (light(); as light) {
        <lights-light-power [light]="light" [colour]="lightColour()" (toggled)="turn()()" />
      }

      @switch (state.tab()) {
        @case ('colors') {
          @if (hasColours()) {
            @if (!newMoodColour() && state.playingPattern(); as pattern) {
              <lights-pattern-preview
                [isPlaying]="true"
                [label]="'ColorPickerPage.stopPattern' | translate"
                [steps]="pattern.pattern"
                (click)="state.stop()"
              />
            } @else {
              <lights-colour-wheel
                [label]="'ColorPickerPage.color' | translate"
                [colour]="newMoodColour() ?? state.colour.value()"
                (picked)="onColorChange($event)"
              />
            }
            <lights-mood-grid [(newMoodColour)]="newMoodColour" />
            @if (light()) {
              <lights-pattern-grid />
            }
          }
        }
        @case ('white') {
          <lights-brightness-control
            [label]="'ColorPickerPage.brightness' | translate"
            [percent]="state.brightness.value()"
            (chosen)="state.brightness.choose($event)"
          />
        }
        @case ('www') {
          <lights-color-temp-dial
            [label]="'ColorPickerPage.warmWhite' | translate"
            [kelvin]="kelvin()"
            (chosen)="chooseTemperature($event)"
          />
          <lights-brightness-control
            [showBulb]="false"
            [label]="'ColorPickerPage.brightness' | translate"
            [percent]="state.brightness.value()"
            (moved)="state.brightness.choose($event, 700)"
          />
        }
      }
      @if (group() && state.tab() !== 'www') {
        <lights-group-members [members]="members()" />
      }
    </ion-content>
  `,
  styles: `
    lights-colour-wheel,
    lights-pattern-preview,
    lights-color-temp-dial {
      margin-top: var(--space-6);
    }
    lights-brightness-control {
      margin-top: var(--space-6);
    }

    /* Landscape phones: the wheel stays visible beside the scrolling content. */
    @media (max-height: 480px) and (min-width: 560px) {
      ion-content::part(scroll) {
        display: grid;
        grid-template-columns: 300px minmax(0, 1fr);
        align-content: start;
        column-gap: var(--space-8);
      }
      ion-content > * {
        grid-column: 2;
      }
      /* Without colours there is no wheel. */
      ion-content > lights-group-power:first-child {
        grid-column: 1;
      }
      ion-content
        > :is(
          lights-colour-wheel,
          lights-pattern-preview,
          lights-color-temp-dial,
          lights-brightness-control:not(lights-color-temp-dial + *)
        ) {
        position: sticky;
        grid-area: 1 / 1 / span 8;
        top: 0;
        margin-top: 0;
      }
    }
  `,
})
export class ColorPickerPage implements OnInit {
  /** One light; `turn` toggles it. */
  readonly light = input<LiveSwitch>();
  /**
   * The input holds a function, hence turn()() in the template: the first call reads the input,
   * the second toggles the light. The default does nothing, so the call works without a parent's
   * function.
   */
  readonly turn = input<() => void>(() => undefined);
  /** A group, with the members that are in the home's list. */
  readonly group = input<GroupControl>();
  /**
   * Handed to the state together with the group; a single light leaves it empty.
   */
  readonly members = input<readonly LiveSwitch[]>([]);
  /**
   * A function and not a boolean, so the question can be asked again while the modal is open. The
   * default keeps a picker for a single light from closing as a missing group.
   */
  readonly isGroupGone = input<() => boolean>(() => false);

  /**
   * Comes from this component's own providers, so each open picker has its own state. It is
   * destroyed with the modal, and that is when it flushes a colour or brightness still waiting to
   * be sent.
   */
  protected readonly state = inject(ColorPickerState);
  /**
   * Templates can read only members of the class, so the constant is exposed here.
   */
  protected readonly tabLabels = tabLabels;
  /**
   * A single light has no group and falls back to 'color', as does a group without a type. For a
   * group of another type the tabs, the wheel and the moods are hidden.
   */
  protected readonly hasColours = computed(() => (this.group()?.group_type ?? 'color') === 'color');
  /**
   * Outside the colour tab the power button is given white, whatever colour the wheel last had.
   */
  protected readonly lightColour = computed(() =>
    this.state.tab() === 'colors' ? this.state.colour.value() : '#ffffff',
  );
  /**
   * The state keeps the temperature as text such as "K4000", while the dial works with the parsed
   * value; chooseTemperature converts the other way.
   */
  protected readonly kelvin = computed(() => parseKelvin(this.state.temperature.value()));
  /** Colour of the mood being added; it is not sent to the light. */
  protected readonly newMoodColour = signal<string | undefined>(undefined);

  /**
   * The returned key names what has gone, and undefined keeps the modal open. For a group the
   * state has no light, so its isGone stays false and only isGroupGone can close the picker.
   */
  constructor() {
    closeModalWhenGone(() => {
      if (this.isGroupGone()()) return 'Gone.group';
      return this.state.isGone() ? 'Gone.device' : undefined;
    });
  }

  /**
   * Waits for ngOnInit because the inputs are not yet set in the constructor. If both were given,
   * the group would win: it is opened last, so its tabs replace the light's, and the state sends
   * to a group before it considers a light.
   */
  ngOnInit() {
    const light = this.light();
    const group = this.group();
    if (light) this.state.openLight(light);
    if (group) this.state.openGroup(group, this.members());
  }

  /**
   * The cast holds because the segment's buttons are made from state.tabs(). This is more than a
   * change of view: openTab drops a colour still waiting to be sent, and the white tab sends a
   * command.
   */
  protected segmentChanged = (tab: unknown) => this.state.openTab(tab as LightTab);

  protected onColorChange(colour: string) {
    // While a mood is being added, the picked colour only changes that draft. Without one it goes
    // to the state, which debounces it before sending.
    if (this.newMoodColour()) this.newMoodColour.set(colour);
    else this.state.colour.choose(colour);
  }

  /**
   * Converts the dialled number back to the text form that the state stores and sends.
   */
  protected chooseTemperature({ kelvin }: DialedTemperature) {
    this.state.temperature.choose(kelvinText(kelvin));
  }
}
