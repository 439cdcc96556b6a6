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
import { LightType } from './light-actions';
import { LightPower } from './light-power';
import { Moods } from './moods';
import { PatternPreview } from './pattern-preview';
import { Patterns } from './patterns';
import { PickerState } from './picker-state';
import { kelvinIn, kelvinText } from './temperature';
import { ColorTempDial, Warmth } from './temperature-dial';

const tabNames: Record<LightType, string> = {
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
    Moods,
    PatternPreview,
    Patterns,
    TranslatePipe,
  ],
  providers: [PickerState],
  template: `
    <ui-modal-header
      [title]="(group() ? 'ColorPickerPage.groupTitle' : 'ColorPickerPage.title') | translate"
      [subtitle]="group()?.name ?? ''"
    />
    <ion-content class="narrow">
      @if (hasColours() && state.types().length) {
        <ion-segment [value]="state.type()" (ionChange)="segmentChanged($event.detail.value)">
          @for (type of state.types(); track type) {
            <ion-segment-button [value]="type">{{ tabNames[type] | translate }}</ion-segment-button>
          }
        </ion-segment>
      }
      @if (group(); as group) {
        <lights-group-power [kind]="group.group_type" />
      } @else if (light(); as light) {
        <lights-power [light]="light" [colour]="shownColour()" (turn)="turn()()" />
      }

      @switch (state.type()) {
        @case ('colors') {
          @if (hasColours()) {
            @if (!draft() && state.playing(); as pattern) {
              <lights-pattern-preview
                [playing]="true"
                [label]="'ColorPickerPage.stopPattern' | translate"
                [steps]="pattern.pattern"
                (click)="state.stop()"
              />
            } @else {
              <lights-colour-wheel
                [label]="'ColorPickerPage.color' | translate"
                [colour]="draft() ?? state.colour.value()"
                (picked)="onColorChange($event)"
              />
            }
            <lights-moods [(draft)]="draft" />
            @if (light()) {
              <lights-patterns />
            }
          }
        }
        @case ('white') {
          <lights-brightness
            [label]="'ColorPickerPage.brightness' | translate"
            [value]="state.brightness.value()"
            (chosen)="state.brightness.choose($event)"
          />
        }
        @case ('www') {
          <lights-temperature-dial
            [label]="'ColorPickerPage.warmWhite' | translate"
            [kelvin]="kelvin()"
            (chosen)="chooseWarmth($event)"
          />
          <lights-brightness
            [bulb]="false"
            [label]="'ColorPickerPage.brightness' | translate"
            [value]="state.brightness.value()"
            (moved)="state.brightness.choose($event, 700)"
          />
        }
      }
      @if (group() && state.type() !== 'www') {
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

  protected readonly state = inject(PickerState);
  protected readonly tabNames = tabNames;
  protected readonly hasColours = computed(() => (this.group()?.group_type ?? 'color') === 'color');
  protected readonly shownColour = computed(() =>
    this.state.type() === 'colors' ? this.state.colour.value() : '#ffffff',
  );
  protected readonly kelvin = computed(() => kelvinIn(this.state.temperature.value()));
  /** The colour of the mood that is being added: no light shows it. */
  protected readonly draft = signal<string | undefined>(undefined);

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

  protected segmentChanged = (type: unknown) => this.state.turnTo(type as LightType);

  protected onColorChange(colour: string) {
    if (this.draft()) this.draft.set(colour);
    else this.state.colour.choose(colour);
  }

  protected chooseWarmth({ kelvin }: Warmth) {
    this.state.temperature.choose(kelvinText(kelvin));
  }
}
