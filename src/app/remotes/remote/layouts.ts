import { setTopBoxType } from '../../core/infrared/appliance-types';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { discPlayerLayout } from './disc-player';
import { fanLayout } from './fan';
import { homeAutomationLayout } from './home-automation';
import { LightNames } from './light-names';
import { projectorLayout } from './projector';
import { RemoteState } from './remote-state';
import { setTopBoxLayout } from './set-top-box';
import { televisionLayout } from './television';

type Layout = (remote: RemoteState, lights: LightNames) => RemoteRow[];

/** The keys of each type of appliance; air conditioners have a screen of their own. */
export const layouts: Record<string, Layout | undefined> = {
  TV: televisionLayout,
  Projector: projectorLayout,
  'AV Receiver': projectorLayout,
  'Disc Player': discPlayerLayout,
  'Media Streamer': discPlayerLayout,
  Fan: fanLayout,
  [setTopBoxType]: setTopBoxLayout,
  'Home Automation': homeAutomationLayout,
};
