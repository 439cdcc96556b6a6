import { inject, Injector, Type } from '@angular/core';

/**
 * Injects a service whose code is loaded on first use. A failed download is retried on the next
 * call.
 */
export function lazyInject<Instance>(load: () => Promise<Type<Instance>>): () => Promise<Instance> {
  const injector = inject(Injector);
  return async () => injector.get(await load());
}
