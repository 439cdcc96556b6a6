/*
 * Lets the user search for a brand and closes the modal with the chosen one. The appliance type
 * decides where the entries come from: TV providers are searched by the cloud and arrive in pages,
 * while brands are loaded once and filtered here by prefix. Both sources meet in `visibleBrands`,
 * which the template lists, and both depend on `searchText`. Loading starts in `ngOnInit`, because
 * a required input cannot be read while the component is being constructed.
 */
import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { searchOutline } from 'ionicons/icons';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { HelpService } from '../../core/utils/help.service';
import { sorter } from '../../core/utils/values';
import { setTopBoxType } from '../../core/infrared/appliance-types';
import { pagedData } from '../../core/pages/paged-data';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { Field } from '../../ui/field';
import { ModalHeader } from '../../ui/modal-header';
import { LoadMore } from '../../ui/load-more';
import { DataStatusRow } from '../../ui/data-status-row';
import { Row } from '../../ui/row';
import { renderInBatches } from '../../ui/render-in-batches';
import { Brand } from './brand';

/** Searches brands or, for a set-top box, TV providers. */
@Component({
  selector: 'page-brands',
  imports: [
    Field,
    IonContent,
    IonIcon,
    IonList,
    ModalHeader,
    LoadMore,
    DataStatusRow,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'BrandsPage.title' | translate" closeLabel="common.cancel" />
    <ion-content class="narrow">
      <ui-field
        enterKeyHint="done"
        [icon]="searchOutline"
        [label]="'BrandsPage.search' | translate"
        (valueChange)="search($event)"
      />
      @if (showsHint()) {
        <div class="hint">
          <ion-icon aria-hidden="true" [icon]="searchOutline" />
          <p>
            {{ 'BrandsPage.hint' | translate }}
            @if (example(); as text) {
              {{ text }}
            }
          </p>
        </div>
      }
      <ion-list>
        @for (brand of visibleBrands(); track $index) {
          <ui-row opens="action" [label]="brand.name" (click)="close(brand)" />
        }
        @if (!isProvider()) {
          <ui-data-status-row [data]="brands" [itemCount]="1" />
        }
      </ion-list>
      @if (isProvider()) {
        <ui-load-more [data]="providers" />
      }
    </ion-content>
  `,
  styles: `
    ui-field {
      margin-bottom: var(--space-4);
    }
    .hint {
      padding: var(--space-6) var(--space-4);
      text-align: center;
      color: var(--text-quiet);

      ion-icon {
        font-size: 48px;
      }
      p {
        margin: var(--space-2) 0 0;
        text-wrap: balance;
      }
    }
  `,
})
export class BrandsPage implements OnInit {
  readonly type = input.required<string>();
  private readonly ds = inject(DataService);
  private readonly help = inject(HelpService);
  protected readonly close: (brand: Brand) => unknown = modalCloser();
  protected readonly searchOutline = searchOutline;

  protected readonly isProvider = computed(() => this.type() === setTopBoxType);
  protected readonly example = computed(() => this.help.getBrandExamples(this.type()));
  /**
   * The request reads `searchText` when it runs, so the text must be set before `load` is called.
   * Offset 0 marks the first page; later pages are passed on in the order they arrive.
   */
  protected readonly providers = pagedData<Brand>(
    (limit, offset, ok, err) => {
      // Only the first page is sorted.
      const onLoaded = (page: Brand[]) => ok(offset ? page : sorter(page, 'name'));
      this.ds.getCableProviders(this.searchText(), null, null, limit, offset, onLoaded, err);
    },
    { pageSize: 20 },
  );
  /**
   * The names are the keys of the first record's `brand_codeset`. An answer without a record or
   * without that map gives an empty list and not a failure. The plain sort compares character
   * codes, so capitals come before small letters: 'Zeta' precedes 'alpha'.
   */
  protected readonly brands = cloudData<Brand[]>((ok, err) =>
    this.ds.getBrands(
      this.type(),
      ([first]) =>
        ok(
          Object.keys(first?.brand_codeset ?? {})
            .sort()
            .map((name) => ({ name })),
        ),
      err,
    ),
  );
  protected readonly searchText = signal('');
  /**
   * Matches by prefix, ignoring case and outer spaces: ' al' finds 'Alpha' but not 'Royal'.
   * Without text there are no matches, so the list stays empty until the user types. Brands that
   * have not arrived yet count as none, and the matches are computed again once they do.
   */
  private readonly matches = computed(() => {
    const prefix = this.searchText().trim().toLowerCase();
    const all = this.searchText() ? (this.brands.value() ?? []) : [];
    return all.filter(({ name }) => name.toLowerCase().startsWith(prefix));
  });
  private readonly renderedMatches = renderInBatches(this.matches, 20);
  /**
   * Providers were already matched by the cloud, so they are shown without another filter here.
   */
  protected readonly visibleBrands = computed(() =>
    this.isProvider() ? this.providers.items() : this.renderedMatches(),
  );
  /**
   * Shows the hint before anything is typed, and again when a finished search has found nothing.
   * While loading or after a failure with text entered it stays hidden, so that missing data is
   * not mistaken for a search without matches.
   */
  protected readonly showsHint = computed(() => {
    const { status } = this.isProvider() ? this.providers : this.brands;
    return !this.searchText() || (status() === 'loaded' && !this.visibleBrands().length);
  });

  /**
   * The first provider page is requested with no search text. The brands are loaded just this
   * once, as later searches filter the loaded list.
   */
  ngOnInit() {
    if (this.isProvider()) this.providers.load(false);
    else this.brands.load();
  }

  /**
   * Setting the signal is enough for brands, since their matches follow from it. Providers need a
   * new request, which must come second because it reads the text just set.
   */
  protected search(text: string) {
    this.searchText.set(text);
    if (this.isProvider()) this.providers.load(false);
  }
}
