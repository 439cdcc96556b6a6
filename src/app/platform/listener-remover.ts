import type { PluginListenerHandle } from '@capacitor/core';

/** Returns a function that removes a plugin's listener, which is registered asynchronously. */
export const listenerRemover = (listener: Promise<PluginListenerHandle>) => () =>
  void listener.then((handle) => handle.remove());
