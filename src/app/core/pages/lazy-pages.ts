import { Type } from '@angular/core';
import { PageClass } from './page-paths';

type PageImports<Name extends PageClass> = {
  [Page in Name]: () => Promise<Record<Page, Type<unknown>>>;
};

/** Loads the code of a page. */
export type PageLoader = () => Promise<Type<unknown>>;

/**
 * Takes one dynamic import for each page of a feature, and returns functions that load the page classes.
 */
export function lazyPages<Name extends PageClass>(
  imports: PageImports<Name>,
): Record<Name, PageLoader> {
  const loaders = Object.entries<() => Promise<object>>(imports).map(([name, importFile]) => [
    name,
    async () => ((await importFile()) as Record<string, Type<unknown>>)[name],
  ]);
  return Object.fromEntries(loaders) as Record<Name, PageLoader>;
}
