/** Ionic's overlays: large, and nothing that the first screen needs. */
export const overlays = {
  actionSheet: () =>
    import('@ionic/angular/action-sheet-controller').then((file) => file.ActionSheetController),
  alert: () => import('@ionic/angular/alert-controller').then((file) => file.AlertController),
  loading: () => import('@ionic/angular/loading-controller').then((file) => file.LoadingController),
  modal: () => import('./modals').then((file) => file.Modals),
  toast: () => import('@ionic/angular/toast-controller').then((file) => file.ToastController),
};
