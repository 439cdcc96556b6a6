/** Ionic's overlays: large, and nothing that the first screen needs. */
export const overlayControllers = {
  actionSheet: () =>
    import('@ionic/angular/action-sheet-controller').then((file) => file.ActionSheetController),
  alert: () => import('@ionic/angular/alert-controller').then((file) => file.AlertController),
  loading: () => import('@ionic/angular/loading-controller').then((file) => file.LoadingController),
  modal: () => import('./lazy-modal-controller').then((file) => file.LazyModalController),
  toast: () => import('@ionic/angular/toast-controller').then((file) => file.ToastController),
};

const dismiss = (dialogs: Iterable<HTMLIonModalElement>) => {
  for (const dialog of dialogs) void dialog.dismiss(undefined, 'cancel');
};

/** Takes away what lies over a page that is left without the user's doing. */
export const dismissAll = (selector: string) =>
  dismiss(document.querySelectorAll<HTMLIonModalElement>(selector));

/** What an alert says may be why the page is left. */
export const closeModals = () => dismissAll('ion-modal:not(.whole-screen)');

/** They go with what they are about; an alert that only tells may be why that is left. */
export const closeQuestions = () => dismissAll('ion-alert.question, ion-action-sheet, ion-popover');

/** Takes away what was opened over the modal that holds this; nothing when there is none. */
export function dismissAbove(content: Element | null) {
  const dialogs = 'ion-modal:not(.whole-screen), ion-alert, ion-action-sheet, ion-popover';
  const open = [...document.querySelectorAll<HTMLIonModalElement>(dialogs)];
  const place = open.findIndex((dialog) => dialog.contains(content));
  if (content && place >= 0) dismiss(open.slice(place + 1));
}
