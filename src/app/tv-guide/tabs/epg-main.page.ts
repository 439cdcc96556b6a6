/*
 * Hosts the guide of one set-top box: four tabs, a filter button, and a footer that opens the
 * number pad and the remote. The page itself provides the state services, so its tabs share one
 * box, one set of filters and one list of channels, and a newly created page starts with new
 * instances. The tabs stay rendered and are merely hidden, and the page drives the one in front
 * through currentTab(). Selecting a tab or changing a filter leads to reload(); showing the page
 * or a due refresh leads to refresh().
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { TranslatePipe } from '@ngx-translate/core';
import { funnel, funnelOutline, keypad } from 'ionicons/icons';
import { whenPageEntered } from '../../core/pages/on-page-enter';
import { onRefreshDue } from '../../core/pages/refresh';
import { PageHeader } from '../../ui/page-header';
import { ActiveCard } from '../set-top-box/active-card';
import { setTopBoxModals } from '../set-top-box/set-top-box-modals';
import { SetTopBoxTuner } from '../set-top-box/set-top-box-tuner';
import { ChannelsState } from './channels-state';
import { ChannelsTab } from './channels-tab';
import { FavouritesTab } from './favourites-tab';
import { filterMenu } from './filter-menu';
import { GuideFilters } from './guide-filters';
import { GuideState } from './guide-state';
import { LaterTab } from './later-tab';
import { NowTab } from './now-tab';

/**
 * The same strings are used as segment values and in the template's comparisons, so their
 * spelling, with the capital in 'Favourites', has to agree in all these places.
 */
type TabName = 'now' | 'later' | 'guide' | 'Favourites';
/**
 * What the page asks of a tab. ChannelsTab has no refresh(), because ChannelsState reacts to page
 * entry and due refreshes by itself.
 */
interface GuideTab {
  /** Called when the tab was selected or the filters have changed. */
  reload(): void;
  /** Called when the page is shown again; reloads only what is outdated. */
  refresh?(): void;
}

/** The TV guide of a set-top box. */
@Component({
  selector: 'page-epg-main',
  imports: [
    ChannelsTab,
    FavouritesTab,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    LaterTab,
    NowTab,
    PageHeader,
    TranslatePipe,
  ],
  host: { '(ionViewWillEnter)': 'onPageShown()' },
  providers: [ActiveCard, ChannelsState, GuideFilters, GuideState, SetTopBoxTuner],
  template: `
    <ui-page-header [title]="box.name()">
      @if (currentTabName() !== 'Favourites') {
        @let isFiltered = filters.isActive(box.languages);
        <ion-button
          [attr.aria-label]="'EpgMainPage.filters' | translate"
          [attr.aria-description]="isFiltered ? ('EpgMainPage.filtered' | translate) : null"
          (click)="openFilters()"
        >
          <ion-icon
            slot="icon-only"
            aria-hidden="true"
            [class.filtered]="isFiltered"
            [icon]="isFiltered ? funnel : funnelOutline"
          />
        </ion-button>
      }
    </ui-page-header>
    <ion-segment [value]="currentTabName()" (ionChange)="tabChanged($event.detail.value)">
      @for (tab of tabs; track tab.value) {
        <ion-segment-button [value]="tab.value">
          <ion-label>{{ tab.label | translate }}</ion-label>
        </ion-segment-button>
      }
    </ion-segment>
    <ion-content>
      <guide-now-tab [hidden]="currentTabName() !== 'now'" />
      <guide-later-tab [hidden]="currentTabName() !== 'later'" />
      <guide-channels-tab [hidden]="currentTabName() !== 'guide'" />
      <guide-favourites-tab [hidden]="currentTabName() !== 'Favourites'" />
    </ion-content>
    <ion-footer>
      <ion-button expand="block" color="light" (click)="modals.openNumberPad(box)">
        <ion-icon slot="start" aria-hidden="true" [icon]="keypad" />
        {{ 'EpgMainPage.numberPad' | translate }}
      </ion-button>
      <ion-button expand="block" color="light" (click)="modals.openRemote(box)">
        <i slot="start" class="glyph" style="--glyph: var(--glyph-remote)"></i>
        {{ 'EpgMainPage.remote' | translate }}
      </ion-button>
    </ion-footer>
  `,
  styles: `
    :host {
      --edge: var(--space-4);
    }
    @media (min-width: 651px) {
      :host {
        --edge: max(24px, calc((100% - 800px) / 2));
      }
    }
    ion-segment {
      flex: none;
      width: auto;
      margin-inline: var(--edge);
    }
    /* Four tabs in long languages and large text. */
    ion-segment-button {
      --padding-start: var(--space-2);
      --padding-end: var(--space-2);
    }
    [hidden] {
      display: none;
    }
    ion-footer {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--gap-tiles);
      padding: 0 var(--edge);
    }
    .filtered {
      color: var(--text-link);
    }
    .glyph {
      margin-inline-end: var(--space-2);
      font-size: 22px;
    }
  `,
})
export class EpgMainPage {
  protected readonly box = inject(GuideState).box;
  protected readonly modals = setTopBoxModals();
  protected readonly filters = inject(GuideFilters);
  private readonly activeCard = inject(ActiveCard);
  /**
   * These required queries find their tabs because the template hides tabs with [hidden] and does
   * not remove them. Reading the query of an absent tab would throw, and so would reading one in
   * the constructor, before the view exists.
   */
  private readonly nowTab = viewChild.required(NowTab);
  private readonly laterTab = viewChild.required(LaterTab);
  private readonly channelsTab = viewChild.required(ChannelsTab);
  private readonly favouritesTab = viewChild.required(FavouritesTab);
  /**
   * Reads box.languages during construction, so this field has to stay below box.
   */
  private readonly filterMenu = filterMenu(this.box.languages);

  protected readonly currentTabName = signal<TabName>('now');
  protected readonly tabs: { value: TabName; label: string }[] = [
    { value: 'now', label: 'EpgMainPage.now' },
    { value: 'later', label: 'EpgMainPage.later' },
    { value: 'guide', label: 'EpgMainPage.guide' },
    { value: 'Favourites', label: 'EpgMainPage.favourites' },
  ];
  protected readonly funnel = funnel;
  protected readonly funnelOutline = funnelOutline;
  protected readonly keypad = keypad;

  constructor() {
    onRefreshDue(() => this.refresh());
    // True when the box has an id and no languages are stored yet. In that case the user is asked
    // which languages to show.
    const hasNoFilters = this.box.id && !this.filters.languages().length;
    // The question waits until the page has been entered. An answer reloads the current tab, which
    // can be reached only after the view has been rendered.
    if (hasNoFilters)
      void whenPageEntered().then(() => this.changeFilters(this.filterMenu.askFirstLanguages));
  }

  /**
   * Runs each time Ionic is about to show the page, on the first showing as well as on the return
   * from another page.
   */
  protected onPageShown() {
    this.activeCard.clear();
    this.refresh();
  }

  private refresh() {
    // Not awaited: the tab starts its refresh while the box may still be getting ready.
    void this.box.whenReady();
    this.currentTab().refresh?.();
  }

  protected tabChanged(value: unknown) {
    // Has to come first, as currentTab() reads this signal; otherwise the tab that was just left
    // would be reloaded. The cast relies on the segment's buttons taking their values from tabs.
    this.currentTabName.set(value as TabName);
    void this.box.whenReady();
    this.currentTab().reload();
  }

  private currentTab(): GuideTab {
    // Holds the view queries themselves, not their results, so only the chosen one is read:
    // 'guide' picks channelsTab, and the final call returns the component. The Record type makes
    // the compiler demand an entry for each tab name.
    const tabs: Record<TabName, () => GuideTab> = {
      now: this.nowTab,
      later: this.laterTab,
      guide: this.channelsTab,
      Favourites: this.favouritesTab,
    };
    return tabs[this.currentTabName()]();
  }

  protected openFilters = () => this.changeFilters(this.filterMenu.open);

  /**
   * Runs a question from the filter menu and reloads only if it resolves to true, so a dismissed
   * menu leaves the list as it is. The current tab is looked up after the wait, so it is the one
   * in front at that moment. The others get their reload() when they are selected.
   */
  private async changeFilters(filter: () => Promise<boolean>) {
    if (await filter()) this.currentTab().reload();
  }
}
