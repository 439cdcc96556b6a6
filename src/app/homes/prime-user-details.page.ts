/*
 * Shows the name of a home's prime user and, except in the demo account, the contact details. The
 * values flow from the home through user to the rows, and nothing is changed here.
 */
import { Component, computed, inject } from '@angular/core';
import { pageParams } from '../core/pages/page-params';
import { LocalService } from '../core/storage/local.service';
import { DetailsPage } from '../ui/details-page';
import { shownHome } from './shown-home';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Id of the home. */
    PrimeUserDetailsPage: { home: string };
  }
}

@Component({
  selector: 'page-prime-user-details',
  imports: [DetailsPage],
  template: `
    <ui-details-page
      heading="PrimeUserDetailsPage.details"
      [title]="user()?.name ?? ''"
      [rows]="rows()"
    />
  `,
})
export class PrimeUserDetailsPage {
  private readonly params = pageParams('PrimeUserDetailsPage');
  private readonly home = shownHome('PrimeUserDetailsPage', () => this.params()?.home);
  /**
   * Undefined while there is no home; the title is then empty and the rows have no values.
   */
  protected readonly user = computed(() => this.home()?.prim_user);
  /** The demo account is public, so it must not show contact details. */
  private readonly isDemoUser = inject(LocalService).isDemoUser();
  protected readonly rows = computed(() => {
    const { name, email, phone } = this.user() ?? {};
    const contactRows = [
      { label: 'PrimeUserDetailsPage.email', value: email },
      { label: 'PrimeUserDetailsPage.mobile', value: phone },
    ];
    // The demo user gets one row, other users get three. The flag is read once at construction, so
    // it does not follow a later change.
    return [
      { label: 'PrimeUserDetailsPage.name', value: name },
      ...(this.isDemoUser ? [] : contactRows),
    ];
  });
}
