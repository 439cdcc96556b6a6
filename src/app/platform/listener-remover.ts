import type { PluginListenerHandle } from '@capacitor/core';

/** Releases a plugin's listener, which stands only after a moment. */
export const listenerRemover = (listener: Promise<PluginListenerHandle>) => () =>
  void listener.then((handle) => handle.remove());
