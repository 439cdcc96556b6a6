import { mergeApplicationConfig } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
// First: Ionic's controls would define an element of that name themselves.
import './app/ui/icon';
import { AppComponent } from './app/shell/app.component';
import { appConfig } from './app/shell/app.config';

/** False in what is built for people. */
declare const ngDevMode: boolean;

async function start() {
  let config = appConfig;
  if (ngDevMode) {
    const { devConfig } = await import('./app/core/pages/dev-nav.service');
    config = mergeApplicationConfig(appConfig, devConfig);
  }
  await bootstrapApplication(AppComponent, config);
}

// A request made while this file is still being run has an attached debugger parse all of it again.
queueMicrotask(() => {
  start().catch((error: unknown) => console.error(error));
});
