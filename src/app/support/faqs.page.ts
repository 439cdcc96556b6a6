/*
 * Shows questions that unfold to their answers, loaded page by page or found by a search. The
 * loader reads the page parameters and the search text at each request, so search() has to set the
 * text before it loads. Both kinds of result pass through one function that fills in device names.
 * Answers are external HTML, rendered by ExternalHtml, and clicks inside them bubble to openLink()
 * on the host.
 */
import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronDown } from 'ionicons/icons';
import { HelpService } from '../core/utils/help.service';
import { FaqItem } from '../core/model/faq';
import { NavService } from '../core/pages/nav.service';
import { pagedData } from '../core/pages/paged-data';
import { DataService } from '../core/rest/data.service';
import { LoadMore } from '../ui/load-more';
import { PageHeader } from '../ui/page-header';
import { DeviceNames, insertDeviceNames } from './device-names';
import { ExternalHtml } from './external-html';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Without a category, all questions are listed. */
    FaqsPage: { cat_id?: string; cat_value?: string; dev_types?: DeviceNames } | undefined;
  }
}

@Component({
  selector: 'page-faqs',
  imports: [IonContent, IonIcon, IonSearchbar, LoadMore, ExternalHtml, PageHeader, TranslatePipe],
  host: { '(click)': 'openLink($event)' },
  template: `
    <ui-page-header
      [title]="
        category
          ? ('FaqsPage.title' | translate: { category })
          : ('FaqCategoriesPage.title' | translate)
      "
      backTo="/app/settings/FaqCategoriesPage"
    />
    <ion-content>
      <ion-searchbar
        autocomplete="on"
        [debounce]="700"
        [placeholder]="'FaqsPage.search' | translate"
        (ionInput)="search($event.detail.value ?? '')"
      />
      <div class="questions">
        @for (item of faqs.items(); track item) {
          <details>
            <summary>
              <span dir="auto">{{ item.question }}</span>
              <ion-icon aria-hidden="true" [icon]="chevronDown" />
            </summary>
            <div class="answer" dir="auto" [supportHtml]="item.answer"></div>
          </details>
        }
      </div>
      <ui-load-more [data]="faqs" [emptyText]="searchText() ? ('FaqsPage.none' | translate) : ''" />
    </ion-content>
  `,
  styleUrl: './faqs.scss',
})
export class FaqsPage {
  protected readonly chevronDown = chevronDown;
  private readonly ds = inject(DataService);
  private readonly help = inject(HelpService);
  /**
   * Taken once, when the page is created; without parameters the page lists all questions and
   * leaves placeholders as bare identifiers.
   */
  private readonly params = inject(NavService).takeParams('FaqsPage') ?? {};
  protected readonly category = this.params.cat_value;
  /** The search text; search results have one page only. */
  protected readonly searchText = signal('');

  /**
   * When browsing, only an empty page ends the list: 24 questions come as pages of 12, 12 and 0. A
   * search ends after its first page.
   */
  protected readonly faqs = pagedData<FaqItem>(
    (limit, offset, ok, err) => {
      const { cat_id: group, dev_types = [] } = this.params;
      const search_string = this.searchText();
      // Expects a bare array, as the search returns it; getFaqs wraps its array in an object,
      // which is unpacked below.
      const take = (found: FaqItem[]) =>
        ok(
          found.map(({ question, answer }) => ({
            question: insertDeviceNames(question, dev_types),
            answer: insertDeviceNames(answer, dev_types),
          })),
        );
      if (search_string)
        this.ds.postSearchFaqs({ search_string, limit, ...(group && { group }) }, take, err);
      else this.ds.getFaqs(group, limit, offset, ({ faq }) => take(faq), err, false);
    },
    { pageSize: 12, isLastPage: (page) => !!this.searchText() || !page.length },
  );

  constructor() {
    this.faqs.load();
  }

  protected search(text: string) {
    // Text of blanks only becomes '', which brings back the full list; other text keeps its outer
    // blanks.
    this.searchText.set(text.trim() && text);
    this.faqs.load();
  }

  /** Opens links in the browser: in the web view they would replace the application. */
  protected openLink(event: Event) {
    // The click may land on an element within the link, such as bold text, so the link is sought
    // among its ancestors.
    const link = (event.target as Element).closest<HTMLAnchorElement>('.answer a');
    if (!link) return;
    event.preventDefault();
    this.help.goToAnyUrl(link.href);
  }
}
