import { inject } from '@angular/core';
import { Routes } from '@angular/router';
import { camerasPages } from '../cameras/cameras.routes';
import { ENVIRONMENT } from '../core/brand/environment';
import { pageClassOf, PageClass, pagePaths } from '../core/pages/page-paths';
import { PageLoader } from '../core/pages/lazy-pages';
import { dashboardPages } from '../dashboard/dashboard.routes';
import { deviceSettingsPages } from '../device-settings/device-settings.routes';
import { homesPages } from '../homes/homes.routes';
import { lightsPages } from '../lights/lights.routes';
import { onboardingPages } from '../onboarding/onboarding.routes';
import { locksPages } from '../locks/locks.routes';
import { remotesPages } from '../remotes/remotes.routes';
import { roomsPages } from '../rooms/rooms.routes';
import { scenesPages } from '../scenes/scenes.routes';
import { schedulesPages } from '../schedules/schedules.routes';
import { sensorsPages } from '../sensors/sensors.routes';
import { supportPages } from '../support/support.routes';
import { switchesPages } from '../switches/switches.routes';
import { tvGuidePages } from '../tv-guide/tv-guide.routes';
import { voicePages } from '../voice/voice.routes';
import { workflowsPages } from '../workflows/workflows.routes';
import { LoggedInGuard, LoggedOutGuard } from './guards';
import { shellPages } from './shell.routes';

/** Every page that can be opened by name. */
const pageLoaders: Record<PageClass, PageLoader> = {
  ...shellPages,
  ...homesPages,
  ...dashboardPages,
  ...deviceSettingsPages,
  ...onboardingPages,
  ...remotesPages,
  ...roomsPages,
  ...switchesPages,
  ...lightsPages,
  ...camerasPages,
  ...locksPages,
  ...scenesPages,
  ...schedulesPages,
  ...workflowsPages,
  ...supportPages,
  ...voicePages,
  ...tvGuidePages,
  ...sensorsPages,
};

/** Where the pages lie, without the leading "/": those of a tab are shown inside it. */
const pageRoutes = [...pagePaths].map(([page, path]) => ({
  page,
  path: path.replace(/^\//, ''),
  loadComponent: pageLoaders[pageClassOf(page)],
}));

const tabRoutes: Routes = [
  ...pageRoutes
    .filter(({ path }) => path.startsWith('app/'))
    .map(({ path, loadComponent }) => ({ path: path.slice('app/'.length), loadComponent })),
  { path: '', pathMatch: 'full', redirectTo: '/app/home' },
];

const signedOutPaths = new Set(['login', 'signup', 'forgot-password', 'forgot-password-details']);

export const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    redirectTo: () => (inject(ENVIRONMENT).partner ? 'login' : 'slides'),
  },
  {
    path: 'slides',
    canActivate: [LoggedOutGuard],
    loadComponent: () => import('./slider.page').then((file) => file.SliderPage),
  },
  ...pageRoutes
    .filter(({ path }) => !path.startsWith('app'))
    .map(({ path, loadComponent }) => ({
      path,
      loadComponent,
      canActivate: signedOutPaths.has(path) ? [LoggedOutGuard] : [],
    })),
  {
    path: 'app',
    canActivate: [LoggedInGuard],
    children: [{ path: '', loadComponent: shellPages.TabsPage, children: tabRoutes }],
  },
];

/** Fetches the code of the page at this address before the router asks for it. */
export function preloadPage(address: string) {
  const path = address.split('?')[0]!.slice(1);
  const needed = pageRoutes.filter(
    (place) => place.path === path || (place.page === 'TabsPage' && path.startsWith('app')),
  );
  // The router asks again, and hears of the failure.
  for (const { loadComponent } of needed) loadComponent().catch(() => undefined);
}
