/** Ionic's overlays: large, and nothing that the first screen needs. */
export const overlays = {
  actionSheet: () =>
    import('@ionic/angular/action-sheet-controller').then((file) => file.ActionSheetController),
  alert: () => import('@ionic/angular/alert-controller').then((file) => file.AlertController),
  loading: () => import('@ionic/angular/loading-controller').then((file) => file.LoadingController),
  modal: () => import('./modals').then((file) => file.Modals),
  toast: () => import('@ionic/angular/toast-controller').then((file) => file.ToastController),
};

/** Takes away what lies over a page that is left without the user's doing. */
export function dismissAll(selector: string) {
  for (const dialog of document.querySelectorAll<HTMLIonModalElement>(selector))
    void dialog.dismiss(undefined, 'cancel');
}

/** What an alert says may be why the page is left. */
export const closeModals = () => dismissAll('ion-modal:not(.whole-screen)');
