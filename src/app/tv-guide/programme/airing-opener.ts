import { Programme } from '../../core/model/guide';
import { GuideBox } from '../box/guide-box';
import { programmeOpener } from './programme-opener';

/** Opens the details of an airing that stands on a card. */
export function airingOpener() {
  const open = programmeOpener();
  return ({ _id: upid, programid, program: { mainprogramid } }: Programme, box: GuideBox) =>
    open({ upid, programid, mainprogramid }, box);
}
