import { inject, Injector, Type } from '@angular/core';

/** A service whose code is loaded when it is first called for, and again after a failure. */
export function lazyInject<Instance>(load: () => Promise<Type<Instance>>): () => Promise<Instance> {
  const injector = inject(Injector);
  return async () => injector.get(await load());
}
