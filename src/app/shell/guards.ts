import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';
import { SessionService } from '../core/rest/session.service';
import { LocalService } from '../core/storage/local.service';

/** Admits signed-in users who have a home; redirects all others. */
export const LoggedInGuard: CanActivateFn = async () => {
  const local = inject(LocalService);
  const session = inject(SessionService);
  const router = inject(Router);
  await local.storeTokenInVar();
  if (!local.getToken()) return router.parseUrl('/login');
  const { homes } = local.getUser();
  if (homes?.length) return true;
  if (homes) return router.parseUrl('/setup');
  // A token without a user remains after an interrupted sign-in or sign-out.
  await session.end();
  return router.parseUrl('/login');
};

/** Keeps signed-in users away from the pages before sign-in. */
export const LoggedOutGuard: CanActivateFn = async () => {
  const local = inject(LocalService);
  const router = inject(Router);
  await local.storeTokenInVar();
  return local.getToken() ? router.parseUrl('/app') : true;
};
