import { NgTemplateOutlet } from '@angular/common';
import { Component, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';

/** A text field: a separate pill when it has an icon, otherwise a row of a list. */
@Component({
  selector: 'ui-field',
  imports: [IonIcon, IonInput, IonItem, NgTemplateOutlet],
  template: `
    <ng-template #field>
      <ion-input
        [class.pill]="icon()"
        [label]="label()"
        [attr.aria-label]="ariaLabel()"
        [placeholder]="placeholder() ?? (icon() ? label() : '')"
        [type]="type()"
        [inputmode]="inputMode()"
        [autocomplete]="autocomplete()"
        [autocapitalize]="autocapitalize()"
        [enterkeyhint]="enterKeyHint()"
        [readonly]="readonly()"
        [value]="value()"
        (ionInput)="value.set($event.detail.value ?? '')"
      >
        @if (icon(); as icon) {
          <ion-icon slot="start" aria-hidden="true" [icon]="icon" />
        }
      </ion-input>
    </ng-template>
    @if (icon()) {
      <ng-container [ngTemplateOutlet]="field" />
    } @else {
      <ion-item><ng-container [ngTemplateOutlet]="field" /></ion-item>
    }
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class Field {
  readonly label = input('');
  /** For screen readers, where several fields have the same label. */
  readonly ariaLabel = input<string>();
  readonly placeholder = input<string>();
  /** An icon from ionicons, as imported. */
  readonly icon = input<string>();
  /** Not "email" or "number", for which browsers change the typed text. */
  readonly type = input<'text' | 'password'>('text');
  readonly inputMode = input<'text' | 'email' | 'numeric' | 'tel'>('text');
  readonly autocomplete = input<IonInput['autocomplete']>('off');
  readonly autocapitalize = input<'none' | 'sentences' | 'words'>('none');
  /** Label of the keyboard's Enter key. */
  readonly enterKeyHint = input<'next' | 'go' | 'done' | 'send'>('next');
  readonly readonly = input(false);
  readonly value = model('');
}
