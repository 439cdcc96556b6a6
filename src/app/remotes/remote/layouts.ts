import { setTopBoxType } from '../../core/infrared/appliance-types';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { discPlayer } from './disc-player';
import { fan } from './fan';
import { homeAutomation } from './home-automation';
import { LightNames } from './light-names';
import { projector } from './projector';
import { RemoteState } from './remote-state';
import { setTopBox } from './set-top-box';
import { television } from './television';

type Layout = (remote: RemoteState, lights: LightNames) => RemoteRow[];

/** The keys of each type of appliance; air conditioners have a screen of their own. */
export const layouts: Record<string, Layout | undefined> = {
  TV: television,
  Projector: projector,
  'AV Receiver': projector,
  'Disc Player': discPlayer,
  'Media Streamer': discPlayer,
  Fan: fan,
  [setTopBoxType]: setTopBox,
  'Home Automation': homeAutomation,
};
