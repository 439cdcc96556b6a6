/*
 * Shows the remote that fits the appliance's type. Air conditioners get their own component, and
 * other types get rows from the layouts table, which is handed the page's RemoteState and
 * LightNames. Home automation adds a header button that switches the editing of light names, and a
 * television adds a button that leads to its extra keys. A failed codeset request puts a status
 * row above the keys.
 */
import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { FloatingButton } from '../../ui/floating-button';
import { PageHeader } from '../../ui/page-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { RemoteLayout } from '../../ui/remote/remote-layout';
import { AirConditioner } from './air-conditioner';
import { AirConditionerState } from './air-conditioner-state';
import { layouts } from './layouts';
import { LightNames } from './light-names';
import { RemoteState } from './remote-state';

/** The remote control of an infrared appliance. */
@Component({
  selector: 'page-real-remote',
  imports: [
    FloatingButton,
    AirConditioner,
    IonButton,
    IonContent,
    IonList,
    PageHeader,
    DataStatusRow,
    RemoteLayout,
    TranslatePipe,
  ],
  providers: [RemoteState, AirConditionerState, LightNames],
  template: `
    @let type = remote.appliance()?.type;
    <ui-page-header [title]="remote.appliance()?.name ?? ''">
      @if (type === 'Home Automation') {
        <ion-button class="text" (click)="lightNames.editButtons()">
          {{ (lightNames.isEditing() ? 'common.save' : 'common.edit') | translate }}
        </ion-button>
      }
    </ui-page-header>
    @if (acState.isCopying()) {
      <button
        type="button"
        class="blocker"
        [attr.aria-label]="'RealRemotePage.wait' | translate"
        (click)="remote.goBack()"
      ></button>
    }
    <ion-content class="narrow">
      @if (remote.codesets.status() === 'failed') {
        <ion-list><ui-data-status-row [data]="remote.codesets" /></ion-list>
      }
      @if (type === 'Air Conditioner') {
        <remotes-air-conditioner />
      } @else {
        <ui-remote-layout [rows]="rows()" />
      }
      @if (type === 'TV') {
        <ui-floating-button
          slot="fixed"
          glyph="var(--glyph-remote)"
          [label]="'RealRemotePage.allButtons' | translate"
          (click)="remote.goToExtraButtons()"
        />
      }
    </ion-content>
  `,
  styles: `
    /* Covers the back button. */
    .blocker {
      position: absolute;
      z-index: 20;
      inset-block-start: env(safe-area-inset-top);
      inset-inline-start: 0;
      width: 60px;
      height: 56px;
      background: none;
    }
  `,
})
export class RealRemotePage {
  /**
   * Provided by this component, so each page has its own instance, and LightNames injects the same
   * one. Both therefore speak of the same appliance.
   */
  protected readonly remote = inject(RemoteState);
  /**
   * While codes are being copied, an invisible button lies over the back button and answers a tap
   * with a message instead of leaving.
   */
  protected readonly acState = inject(AirConditionerState);
  protected readonly lightNames = inject(LightNames);
  /**
   * Layouts read signals such as the keys and the editing mode, so the rows are rebuilt when these
   * change. An appliance that is not loaded yet or has an unlisted type gives an empty list.
   */
  protected readonly rows = computed(
    () => layouts[this.remote.appliance()?.type ?? '']?.(this.remote, this.lightNames) ?? [],
  );
}
