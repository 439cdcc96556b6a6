/*
 * Returns a function that shows the details of a programme in a modal.
 */
import { modalOpener } from '../../core/dialogs/modal-opener';
import { getTransition } from '../../core/utils/transitions';
import { SetTopBox } from '../set-top-box/set-top-box';
import { ProgrammeReference } from './programme-reference';

/** Opens a programme's details; without a set-top box there are no actions. */
export function programmeOpener() {
  const open = modalOpener();
  return async (programme: ProgrammeReference, box = new SetTopBox()): Promise<void> => {
    // Imported on demand, so the page's code is loaded when details are first opened. The returned
    // promise rejects if that fails.
    const { ProgramDetailsPage } = await import('./program-details.modal');
    await open({
      component: ProgramDetailsPage,
      componentProps: { programme, box },
      ...getTransition('PROGRAM_DETAILS'),
    });
  };
}
