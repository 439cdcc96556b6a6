/*
 * Maps page names to dynamic imports, so a page's code is fetched only when its import runs.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const voicePages = lazyPages({
  AllAccountsPage: () => import('./all-accounts.page'),
  InstructionsGooglePage: () => import('./instructions-google.page'),
  InstructionsAlexaPage: () => import('./instructions-alexa.page'),
  ConfigureAlexaPage: () => import('./configure-alexa.page'),
});
