/*
 * Shows a fixed placeholder, a picture above a translated heading and sentence, under a header
 * whose title comes from the active route. One component can therefore serve several routes that
 * differ only in their data.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { PageHeader } from '../ui/page-header';

/** Stands in for a tab whose screens are not part of the application yet. */
@Component({
  selector: 'page-coming',
  imports: [IonContent, PageHeader, TranslatePipe],
  template: `
    <ui-page-header [title]="title | translate" [root]="true" [back]="false" />
    <ion-content>
      <div class="empty">
        <img src="assets/img/box.svg" width="138" height="98" alt="" />
        <h2>{{ 'ComingPage.title' | translate }}</h2>
        <p class="quiet">{{ 'ComingPage.text' | translate }}</p>
      </div>
    </ion-content>
  `,
  styles: `
    .empty {
      padding: 34px var(--space-4);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
      text-align: center;
    }
    h2 {
      margin: var(--space-4) 0 var(--space-1);
      font: var(--type-page);
    }
    p {
      margin: 0;
    }
  `,
})
export class ComingPage {
  /**
   * Read once from the snapshot when the page is created, so later changes of the route data are
   * not followed. The template translates the value, so a route that uses this page has to supply
   * a translation key as `data.title`; the cast does not check it.
   */
  protected readonly title = inject(ActivatedRoute).snapshot.data.title as string;
}
