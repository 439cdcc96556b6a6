import { modalOpener } from '../../core/dialogs/modal-opener';
import { getTransition } from '../../core/utils/transitions';
import { SetTopBox } from '../set-top-box/set-top-box';
import { ProgrammeReference } from './programme-reference';

/** Opens the details of a programme; ends when they have closed. Without a box they only tell. */
export function programmeOpener() {
  const open = modalOpener();
  return async (programme: ProgrammeReference, box = new SetTopBox()): Promise<void> => {
    const { ProgramDetailsPage } = await import('./program-details.modal');
    await open({
      component: ProgramDetailsPage,
      componentProps: { programme, box },
      ...getTransition('PROGRAM_DETAILS'),
    });
  };
}
