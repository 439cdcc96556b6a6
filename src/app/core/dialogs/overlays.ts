/** Loaded on demand: they are large, and the first screen does not need them. */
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

/** Dismisses the overlays that match the selector. */
export const dismissAll = (selector: string) =>
  dismiss(document.querySelectorAll<HTMLIonModalElement>(selector));

/** Leaves alerts open: they may explain why the page is closing. */
export const closeModals = () => dismissAll('ion-modal:not(.whole-screen)');

/** Leaves other alerts open: they may explain why the page is closing. */
export const closeQuestions = () => dismissAll('ion-alert.question, ion-action-sheet, ion-popover');

/** Dismisses the overlays above the modal that contains the element. */
export function dismissAbove(content: Element | null) {
  const selector = 'ion-modal:not(.whole-screen), ion-alert, ion-action-sheet, ion-popover';
  const open = [...document.querySelectorAll<HTMLIonModalElement>(selector)];
  const index = open.findIndex((dialog) => dialog.contains(content));
  if (content && index >= 0) dismiss(open.slice(index + 1));
}
