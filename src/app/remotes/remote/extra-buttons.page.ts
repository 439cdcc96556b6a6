/*
 * Shows the keys of an appliance's remote as a list that can be searched, and sends the one that
 * is pressed. The rows are computed from the remote's keys and the search text, so they follow
 * both without further code. Until the codesets are loaded, a status row takes their place.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { searchOutline } from 'ionicons/icons';
import { IrSender } from '../../core/infrared/ir-sender';
import { Field } from '../../ui/field';
import { PageHeader } from '../../ui/page-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { RemoteLayout, RemoteRow } from '../../ui/remote/remote-layout';
import { keyFilter } from './key-filter';
import { pageRemote } from './page-remote';

/**
 * Merges this page's parameters into the shared interface, so that its name and `id` are known to
 * the type checker.
 */
declare module '../../core/pages/page-params-types' {
  interface PageParams {
    /** The id of an appliance of the current home. */
    ExtraButtonsPage: { id: string };
  }
}

/** Lists all keys of a remote except the digits. */
@Component({
  selector: 'page-extra-buttons',
  imports: [Field, IonContent, IonList, PageHeader, DataStatusRow, RemoteLayout, TranslatePipe],
  template: `
    <ui-page-header [title]="'ExtraButtonsPage.title' | translate" />
    <ion-content class="narrow">
      <ui-field
        autocomplete="on"
        enterKeyHint="done"
        [icon]="searchOutline"
        [label]="'ExtraButtonsPage.search' | translate"
        [(value)]="searchText"
      />
      @if (remote.codesets.status() === 'loaded') {
        <ui-remote-layout [rows]="rows()" />
      } @else {
        <ion-list><ui-data-status-row [data]="remote.codesets" /></ion-list>
      }
    </ion-content>
  `,
})
export class ExtraButtonsPage {
  private readonly irSender = inject(IrSender);
  private readonly filterKeys = keyFilter();
  protected readonly remote = pageRemote('ExtraButtonsPage');
  protected readonly searchOutline = searchOutline;
  protected readonly searchText = signal('');
  /**
   * Only names of a single digit are left out: "5" is dropped but "10" stays. The name is taken
   * out of the key's look and kept for sending, and each key gets a row of its own.
   */
  protected readonly rows = computed((): RemoteRow[] =>
    this.filterKeys(Object.keys(this.remote.keys()), this.searchText())
      .filter(({ name }) => !/^\d$/.test(name))
      .map(({ name, ...look }) => [{ ...look, press: () => this.triggerIr(name) }]),
  );

  private triggerIr(key: string) {
    // Read at the time of the press; without a control nothing is sent.
    const remote = this.remote.control();
    return remote && this.irSender.press(remote, key);
  }
}
