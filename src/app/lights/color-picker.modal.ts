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

const tabLabels: Record<LightTab, string> = {
  colors: 'ColorPickerPage.color',
  white: 'ColorPickerPage.white',
  www: 'ColorPickerPage.warmWhite',
};

/** Controls one light, or the members of a group together, while it is open. */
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
          @for (type of state.tabs(); track type) {
            <ion-segment-button [value]="type">{{
              tabLabels[type] | translate
            }}</ion-segment-button>
          }
        </ion-segment>
      }
      @if (group(); as group) {
        <lights-group-power [kind]="group.group_type" />
      } @else if (light(); as light) {
        <lights-power [light]="light" [colour]="lightColour()" (toggled)="turn()()" />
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
            <lights-moods [(newMoodColour)]="newMoodColour" />
            @if (light()) {
              <lights-patterns />
            }
          }
        }
        @case ('white') {
          <lights-brightness
            [label]="'ColorPickerPage.brightness' | translate"
            [percent]="state.brightness.value()"
            (chosen)="state.brightness.choose($event)"
          />
        }
        @case ('www') {
          <lights-temperature-dial
            [label]="'ColorPickerPage.warmWhite' | translate"
            [kelvin]="kelvin()"
            (chosen)="chooseTemperature($event)"
          />
          <lights-brightness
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
    lights-temperature-dial {
      margin-top: var(--space-6);
    }
    lights-brightness {
      margin-top: var(--space-6);
    }

    /* On a phone that is held sideways the wheel stays in sight, and all else stands beside it. */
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
      /* What has no colour has no wheel either. */
      ion-content > lights-group-power:first-child {
        grid-column: 1;
      }
      ion-content
        > :is(
          lights-colour-wheel,
          lights-pattern-preview,
          lights-temperature-dial,
          lights-brightness:not(lights-temperature-dial + *)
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
  /** Either one light, and what turns it on and off, ... */
  readonly light = input<LiveSwitch>();
  readonly turn = input<() => void>(() => undefined);
  /** ... or a group with those of its members that are known. */
  readonly group = input<GroupControl>();
  readonly members = input<readonly LiveSwitch[]>([]);
  readonly isGroupGone = input<() => boolean>(() => false);

  protected readonly state = inject(ColorPickerState);
  protected readonly tabLabels = tabLabels;
  protected readonly hasColours = computed(() => (this.group()?.group_type ?? 'color') === 'color');
  protected readonly lightColour = computed(() =>
    this.state.tab() === 'colors' ? this.state.colour.value() : '#ffffff',
  );
  protected readonly kelvin = computed(() => parseKelvin(this.state.temperature.value()));
  /** The colour of the mood that is being added: no light shows it. */
  protected readonly newMoodColour = signal<string | undefined>(undefined);

  constructor() {
    closeModalWhenGone(() => {
      if (this.isGroupGone()()) return 'Gone.group';
      return this.state.isGone() ? 'Gone.device' : undefined;
    });
  }

  ngOnInit() {
    const [light, group] = [this.light(), this.group()];
    if (light) this.state.openLight(light);
    if (group) this.state.openGroup(group, this.members());
  }

  protected segmentChanged = (type: unknown) => this.state.openTab(type as LightTab);

  protected onColorChange(colour: string) {
    if (this.newMoodColour()) this.newMoodColour.set(colour);
    else this.state.colour.choose(colour);
  }

  protected chooseTemperature({ kelvin }: DialedTemperature) {
    this.state.temperature.choose(kelvinText(kelvin));
  }
}
