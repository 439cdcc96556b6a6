import { Routes } from '@angular/router';
import { routes } from './app.routes';

/** Fetches the code of the page at this address before the router asks for it. */
export const fetchPage = (path: string) => fetchAlong(routes, path.split(/[/?]/).slice(1));

function fetchAlong(among: Routes, names: string[]) {
  const [name = '', ...rest] = names;
  for (const { path, loadComponent, children = [] } of among) {
    const isFrame = path === '' && children.length > 0;
    if (path !== name && !isFrame) continue;
    // The router asks again, and hears of the failure.
    Promise.resolve(loadComponent?.()).catch(() => undefined);
    fetchAlong(children, isFrame ? names : rest);
  }
}
