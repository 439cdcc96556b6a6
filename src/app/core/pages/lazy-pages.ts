import { Type } from '@angular/core';
import { PageClass } from './page-paths';

type PageImports<Name extends PageClass> = {
  [Page in Name]: () => Promise<Record<Page, Type<unknown>>>;
};

/** Fetches the code of a page. */
export type PageLoader = () => Promise<Type<unknown>>;

/** A feature's pages, one line each: its name and the file that is loaded when it is first opened. */
export function lazyPages<Name extends PageClass>(
  files: PageImports<Name>,
): Record<Name, PageLoader> {
  const loads = Object.entries<() => Promise<object>>(files).map(([name, file]) => [
    name,
    async () => ((await file()) as Record<string, Type<unknown>>)[name],
  ]);
  return Object.fromEntries(loads) as Record<Name, PageLoader>;
}
