import { Component, ContentChild, QueryList, ViewChild } from '@angular/core';
import { IonTabs as TabStacks } from '@ionic/angular/common';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';

/** Replaces Ionic's `ion-tabs`, which would load the code of all other Ionic components. */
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
  /** Required by the base class, for features that are not used here. */
  readonly tabBars = new QueryList<IonTabBar>();
  readonly tabs = new QueryList<never>();
}
