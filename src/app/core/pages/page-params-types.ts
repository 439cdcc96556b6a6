import type { PageClass, PageName } from './page-paths';

/**
 * What each page is opened with. A page adds its line where it is written:
 * `declare module '../core/pages/page-records' { interface PageRecords { EditHomePage: { home: Home } } }`.
 * A record that may be missing is declared with `| undefined`; a page without a line takes none.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageParams {}

type ClassOf<Page extends PageName> = Page extends `${infer Name extends PageClass}_X`
  ? Name
  : Page;

export type ParamsOf<Page extends PageName> =
  ClassOf<Page> extends keyof PageParams ? PageParams[ClassOf<Page>] : undefined;

/** What follows a page's name where it is opened. */
export type NavigationParams<Page extends PageName> =
  undefined extends ParamsOf<Page> ? [record?: ParamsOf<Page>] : [record: ParamsOf<Page>];
