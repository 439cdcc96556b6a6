/*
 * Lists the categories of questions and opens the questions of one category or of all. Loading
 * takes two requests in a row, device types and then categories, and stores both results as one
 * value. The list is drawn from that value, and open() passes its device names on to the next page
 * along with the category.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { helpOutline } from 'ionicons/icons';
import { Say } from '../core/dialogs/say.service';
import { NavService } from '../core/pages/nav.service';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { cloudCategories } from '../ui/cloud-categories';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { DeviceNames, toDeviceNames, insertDeviceNames } from './device-names';

interface Categories {
  /**
   * Kept with the list because the questions contain the same kind of placeholders.
   */
  dev_types: DeviceNames;
  /** Category ids with their display names. */
  list: { cat_id: string; cat_value: string }[];
}

@Component({
  selector: 'page-faq-categories',
  imports: [IonContent, IonList, IonListHeader, PageHeader, DataStatusRow, Row, TranslatePipe],
  template: `
    <ui-page-header
      [title]="'FaqCategoriesPage.title' | translate"
      backTo="/app/settings/SupportMainPage"
    />
    <ion-content>
      @let loaded = categories.value();
      @if (loaded?.list?.length) {
        <ion-list>
          <ion-list-header>{{ 'FaqCategoriesPage.select' | translate }}</ion-list-header>
          <ui-row
            opens="page"
            kind="main"
            [icon]="helpOutline"
            [label]="'FaqCategoriesPage.all' | translate"
            (click)="open()"
          />
        </ion-list>
      }
      <ion-list>
        @for (category of loaded?.list; track category.cat_id) {
          <ui-row opens="page" [label]="category.cat_value" (click)="open(category)" />
        }
        <ui-data-status-row [data]="categories" [itemCount]="loaded?.list?.length ?? 0" />
      </ion-list>
    </ion-content>
  `,
})
export class FaqCategoriesPage {
  protected readonly helpOutline = helpOutline;
  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);

  /**
   * The second request waits for the first, since labels may need device names. An error in either
   * goes to err, so a list without names is never stored.
   */
  protected readonly categories = cloudData<Categories>((ok, err) =>
    this.ds.getAllDevTypes((types) => {
      const dev_types = toDeviceNames(types);
      this.ds.getFaqCategories((texts) => {
        const list = texts.map((cat_id) => {
          const category = cloudCategories[cat_id];
          // An id missing from cloudCategories serves as its own label, with placeholders filled
          // in: "{{SW_3_REL}}" becomes "Three Switches" if the device types say so. The id itself
          // stays unchanged for the later query.
          const cat_value = category
            ? this.say.translate(category.label)
            : insertDeviceNames(cat_id, dev_types);
          return { cat_id, cat_value };
        });
        ok({ dev_types, list });
      }, err);
    }, err),
  );

  constructor() {
    this.categories.load();
  }

  /** Without a category, all questions are listed. */
  protected open = (category?: Categories['list'][number]) =>
    this.navCtrl.push('FaqsPage', {
      ...category,
      dev_types: this.categories.value()?.dev_types ?? [],
    });
}
