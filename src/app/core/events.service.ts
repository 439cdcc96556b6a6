import { Service } from '@angular/core';
import { AppEvents } from './app-events';

type Handler<T extends keyof AppEvents> = (...payload: AppEvents[T]) => unknown;

/** The application's event bus. Handlers run synchronously, in the order of subscription. */
@Service()
export class EventsService {
  private readonly registry = new Map<string, Handler<never>[]>();

  subscribe<T extends keyof AppEvents>(topic: T, ...handlers: Handler<T>[]) {
    this.registry.set(topic, [...(this.registry.get(topic) ?? []), ...handlers]);
  }

  /** Removes all handlers of the topic when no handler is given. */
  unsubscribe<T extends keyof AppEvents>(topic: T, handler?: Handler<T>): boolean {
    const handlers = this.registry.get(topic);
    if (!handler || !handlers) return this.registry.delete(topic);
    const at = handlers.indexOf(handler);
    if (at < 0) return false;
    const left = handlers.toSpliced(at, 1);
    if (left.length) this.registry.set(topic, left);
    else this.registry.delete(topic);
    return true;
  }

  /** Calls every handler, even if one of them throws. */
  publish<T extends keyof AppEvents>(topic: T, ...payload: AppEvents[T]): unknown[] | null {
    const handlers = this.registry.get(topic) as Handler<T>[] | undefined;
    if (!handlers) return null;
    return handlers.map((handler) => {
      try {
        return handler(...payload);
      } catch (error) {
        console.error(`A handler of ${topic} failed`, error);
        return null;
      }
    });
  }
}
