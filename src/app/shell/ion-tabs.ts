import { Component, ContentChild, QueryList, ViewChild } from '@angular/core';
import { IonTabs as TabStacks } from '@ionic/angular/common';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';

/** Ionic's own `ion-tabs` for tabs with addresses: that one brings along the code of all its other controls. */
@Component({
  selector: 'ion-tabs',
  imports: [IonRouterOutlet],
  template: `
    <div #tabsInner>
      <ion-router-outlet
        tabs="true"
        (stackWillChange)="onStackWillChange($event)"
        (stackDidChange)="onStackDidChange($event)"
      />
    </div>
    <ng-content />
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      display: flex;
      flex-direction: column;
      contain: layout size style;
    }
    div {
      position: relative;
      flex: 1;
      contain: layout size style;
    }
  `,
})
export class IonTabs extends TabStacks {
  @ViewChild(IonRouterOutlet) outlet!: IonRouterOutlet;
  @ContentChild(IonTabBar) tabBar!: IonTabBar;
  /** Bars that move from top to bottom, and tabs without addresses: there are none. */
  readonly tabBars = new QueryList<IonTabBar>();
  readonly tabs = new QueryList<never>();
}
