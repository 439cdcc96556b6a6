import { mergeApplicationConfig } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
// Must come first: Ionic would otherwise define its own `ion-icon`.
import './app/ui/ion-icon';
import { AppComponent } from './app/shell/app.component';
import { appConfig } from './app/shell/app.config';

/** False in production builds. */
declare const ngDevMode: boolean;

async function start() {
  let config = appConfig;
  if (ngDevMode) {
    const { devConfig } = await import('./app/core/pages/dev-nav.service');
    config = mergeApplicationConfig(appConfig, devConfig);
  }
  await bootstrapApplication(AppComponent, config);
}

// Deferred, as requests during the evaluation of this file make an attached debugger parse it
// again.
queueMicrotask(() => {
  start().catch((error: unknown) => console.error(error));
});
