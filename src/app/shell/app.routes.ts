/*
 * Builds the route table from the page paths and the page loaders of the feature folders. Paths
 * below 'app/' become children of the tabs page and need a signed-in user, while the others stand
 * at the top level. preloadPage searches the same list, so it calls the loaders that the router
 * will use.
 */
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
import { CodeStep } from './account/code-step';
import { LoggedInGuard, LoggedOutGuard } from './guards';
import { shellPages } from './shell.routes';

/**
 * The Record type makes the compiler reject a page class without a loader. If two folders supplied
 * the same class, the later spread would win.
 */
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

/** Paths without the leading "/". */
const pageRoutes = [...pagePaths].map(([page, path]) => ({
  page,
  path: path.replace(/^\//, ''),
  loadComponent: pageLoaders[pageClassOf(page)],
}));

/**
 * Child paths are relative to 'app', so 'app/home' becomes 'home' here. The bare 'app' address
 * leads to the home tab.
 */
const tabRoutes: Routes = [
  ...pageRoutes
    .filter(({ path }) => path.startsWith('app/'))
    .map(({ path, loadComponent }) => ({ path: path.slice('app/'.length), loadComponent })),
  { path: '', pathMatch: 'full', redirectTo: '/app/home' },
];

/**
 * Only these top-level pages turn signed-in users away; the other pages of pageRoutes outside
 * 'app' have no guard.
 */
const signedOutPaths = new Set(['login', 'signup', 'forgot-password', 'forgot-password-details']);

export const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    // A function, so that CodeStep is asked at the time of the navigation. A pending code step
    // comes first and takes the user back to the page that asks for the code.
    redirectTo: () => {
      const page = inject(CodeStep).findPageAtStart();
      if (page) return pagePaths.get(page)!;
      return inject(ENVIRONMENT).partner ? 'login' : 'slides';
    },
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

/** Loads a page's code before the router asks for it. */
export function preloadPage(address: string) {
  // '/app/home?tab=1' becomes 'app/home', the form in which pageRoutes keeps its paths.
  const path = address.split('?')[0]!.slice(1);
  // An address below 'app' needs two pages, its own and the tabs page around it: 'app/home'
  // selects both.
  const needed = pageRoutes.filter(
    (route) => route.path === path || (route.page === 'TabsPage' && path.startsWith('app')),
  );
  // The router loads it again and handles the error.
  for (const { loadComponent } of needed) loadComponent().catch(() => undefined);
}
