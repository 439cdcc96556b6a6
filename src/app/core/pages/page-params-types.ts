import type { PageClass, PageName } from './page-paths';

/**
 * The parameters of each page. A page adds its own: `declare module '../core/pages/page-params-types'
 * { interface PageParams { EditHomePage: { home: Home } } }`; `| undefined` makes them optional.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageParams {}

type ClassOf<Page extends PageName> = Page extends `${infer Name extends PageClass}_X`
  ? Name
  : Page;

export type ParamsOf<Page extends PageName> =
  ClassOf<Page> extends keyof PageParams ? PageParams[ClassOf<Page>] : undefined;

/** The arguments after the page's name in `NavService.push()`. */
export type NavigationParams<Page extends PageName> =
  undefined extends ParamsOf<Page> ? [params?: ParamsOf<Page>] : [params: ParamsOf<Page>];
