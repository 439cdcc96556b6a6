import { computed, inject } from '@angular/core';
import { HomesState } from '../core/homes/homes-state';
import { visitOf } from '../core/pages/visit';

type Page = 'HomeDetailsPage' | 'EditHomePage' | 'HomeUsersPage' | 'PrimeUserDetailsPage';

/** The home that the calling page was opened with, shown anew whenever somebody changes it. */
export function visitedHome(page: Page) {
  const { homes } = inject(HomesState);
  const visit = visitOf(page);
  return computed(
    () => {
      homes();
      return visit()?.home;
    },
    { equal: () => false },
  );
}
