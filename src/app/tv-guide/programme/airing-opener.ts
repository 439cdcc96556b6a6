/*
 * Reduces an airing to the ids that the programme opener takes, its `_id` as `upid`, and passes
 * the box along.
 */
import { Airing } from '../../core/model/guide';
import { SetTopBox } from '../set-top-box/set-top-box';
import { programmeOpener } from './programme-opener';

/** Opens the details of an airing. */
export function airingOpener() {
  const open = programmeOpener();
  return ({ _id: upid, programid, program: { mainprogramid } }: Airing, box: SetTopBox) =>
    open({ upid, programid, mainprogramid }, box);
}
