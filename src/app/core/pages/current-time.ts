import { DestroyRef, inject, signal } from '@angular/core';
import { onAppEvent } from './on-app-event';

/** The current time in milliseconds, updated regularly; `refresh` updates it at once. */
export function currentTime() {
  const now = signal(Date.now());
  const refresh = () => now.set(Date.now());
  const clock = setInterval(refresh, 20_000);
  inject(DestroyRef).onDestroy(() => clearInterval(clock));
  onAppEvent('__resumed', refresh);
  return Object.assign(now.asReadonly(), { refresh });
}
