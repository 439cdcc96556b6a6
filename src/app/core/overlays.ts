import { inject, Injector, Type } from '@angular/core';

/** Ionic's overlays: large, and nothing that the first screen needs. */
export const overlays = {
  alert: () => import('@ionic/angular/alert-controller').then((file) => file.AlertController),
  loading: () => import('@ionic/angular/loading-controller').then((file) => file.LoadingController),
  modal: () => import('./modals').then((file) => file.Modals),
  toast: () => import('@ionic/angular/toast-controller').then((file) => file.ToastController),
};

/** A service whose code is loaded when it is first called for, and again after a failure. */
export function later<Instance>(load: () => Promise<Type<Instance>>): () => Promise<Instance> {
  const injector = inject(Injector);
  return async () => injector.get(await load());
}
