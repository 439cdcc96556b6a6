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
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { DeviceNames, toDeviceNames, insertDeviceNames } from './device-names';
import { categories as areas } from '../notifications/notification-looks';

interface Categories {
  dev_types: DeviceNames;
  /** Each as the cloud knows it, and as it is shown. */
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
      @let known = categories.value();
      @if (known?.list?.length) {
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
        @for (category of known?.list; track category.cat_id) {
          <ui-row opens="page" [label]="category.cat_value" (click)="open(category)" />
        }
        <ui-data-status-row [data]="categories" [itemCount]="known?.list?.length ?? 0" />
      </ion-list>
    </ion-content>
  `,
})
export class FaqCategoriesPage {
  protected readonly helpOutline = helpOutline;
  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);

  protected readonly categories = cloudData<Categories>((ok, err) =>
    this.ds.getAllDevTypes((types) => {
      const dev_types = toDeviceNames(types);
      this.ds.getFaqCategories((texts) => {
        const list = texts.map((cat_id) => {
          const area = areas[cat_id];
          const cat_value = area
            ? this.say.translate(area.label)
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

  /** Without a category, all questions are shown. */
  protected open = (category?: Categories['list'][number]) =>
    this.navCtrl.push('FaqsPage', {
      ...category,
      dev_types: this.categories.value()?.dev_types ?? [],
    });
}
