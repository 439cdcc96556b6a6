import { setTopBoxType } from '../../core/infrared/appliance-types';
import {
  Component,
  computed,
  effect,
  inject,
  input,
  OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { searchOutline } from 'ionicons/icons';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { getBrandExamples } from '../../core/help/sentences';
import { reading } from '../../core/pages/reading';
import { DataService } from '../../core/rest/data.service';
import { Field } from '../../ui/field';
import { ModalHeader } from '../../ui/modal-header';
import { ReadingRow } from '../../ui/reading-row';
import { Row } from '../../ui/row';
import { screenfuls } from '../../ui/screenfuls';
import { Brand } from './brand';
import { providerSearch } from './provider-search';

/** Finds the brand of an appliance or, for a set-top box, the television provider. */
@Component({
  selector: 'page-brands',
  imports: [
    Field,
    IonContent,
    IonIcon,
    IonInfiniteScroll,
    IonInfiniteScrollContent,
    IonList,
    ModalHeader,
    ReadingRow,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'BrandsPage.title' | translate" way="common.cancel" />
    <ion-content class="narrow">
      <ui-field
        enter="done"
        [icon]="searchOutline"
        [label]="'BrandsPage.search' | translate"
        (valueChange)="seek($event)"
      />
      @let source = isProvider() ? providers : brands;
      @if (!sought() || (source.state() === 'read' && !found().length)) {
        <div class="hint">
          <ion-icon aria-hidden="true" [icon]="searchOutline" />
          <p>
            {{ 'BrandsPage.hint' | translate }}
            @if (examples(); as names) {
              {{ 'BrandsPage.like' | translate: { names } }}
            }
          </p>
        </div>
      }
      <ion-list>
        @for (brand of shown(); track $index) {
          <ui-row opens="action" [label]="brand.name" (click)="close(brand)" />
        }
        @if (source.state() === 'failed' || (source.state() === 'loading' && !found().length)) {
          <ui-reading-row [of]="source" />
        }
      </ion-list>
      <ion-infinite-scroll
        [disabled]="!isProvider() || providers.hasEnded() || !found().length"
        (ionInfinite)="providers.load()"
      >
        <ion-infinite-scroll-content />
      </ion-infinite-scroll>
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
  private readonly scroll = viewChild(IonInfiniteScroll);
  protected readonly close: (brand: Brand) => unknown = modalCloser();
  protected readonly searchOutline = searchOutline;

  protected readonly isProvider = computed(() => this.type() === setTopBoxType);
  protected readonly examples = computed(() => getBrandExamples(this.type()));
  protected readonly providers = providerSearch();
  protected readonly brands = reading<Brand[]>((ok, err) =>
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
  protected readonly sought = signal('');
  protected readonly found = computed(() => {
    if (this.isProvider()) return this.providers.value() ?? [];
    const start = this.sought().trim().toLowerCase();
    const all = this.sought() ? (this.brands.value() ?? []) : [];
    return all.filter(({ name }) => name.toLowerCase().startsWith(start));
  });
  protected readonly shown = screenfuls(this.found, 20);

  constructor() {
    effect(() => {
      if (this.providers.state() !== 'loading') void this.scroll()?.complete();
    });
  }

  ngOnInit() {
    if (this.isProvider()) this.providers.search('');
    else this.brands.load();
  }

  protected seek(text: string) {
    this.sought.set(text);
    if (this.isProvider()) this.providers.search(text);
  }
}
