import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';
import { SessionService } from '../core/rest/session.service';
import { LocalService } from '../core/storage/local.service';

/** Lets those in who are signed in and have a home; shows the others where to go on. */
export const LoggedInGuard: CanActivateFn = async () => {
  const local = inject(LocalService);
  const session = inject(SessionService);
  const router = inject(Router);
  await local.storeTokenInVar();
  if (!local.getToken()) return router.parseUrl('/login');
  const { homes } = local.getUser();
  if (homes?.length) return true;
  if (homes) return router.parseUrl('/setup');
  // A token without its user is what an interrupted sign-in or sign-out leaves behind.
  await session.end();
  return router.parseUrl('/login');
};

/** Keeps those who are signed in out of the screens that come before it. */
export const LoggedOutGuard: CanActivateFn = async () => {
  const local = inject(LocalService);
  const router = inject(Router);
  await local.storeTokenInVar();
  return local.getToken() ? router.parseUrl('/app') : true;
};
