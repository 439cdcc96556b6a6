/*
 * Maps an appliance's type to the function that builds its rows. A type without an entry gives
 * undefined, which the caller has to handle; RealRemotePage shows no rows then.
 */
import { setTopBoxType } from '../../core/infrared/appliance-types';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { discPlayerLayout } from './disc-player-layout';
import { fanLayout } from './fan-layout';
import { homeAutomationLayout } from './home-automation-layout';
import { LightNames } from './light-names';
import { projectorLayout } from './projector-layout';
import { RemoteState } from './remote-state';
import { setTopBoxLayout } from './set-top-box-layout';
import { televisionLayout } from './television-layout';

/**
 * Each layout is called with both arguments, but one that needs only the remote, such as
 * projectorLayout, still fits, because TypeScript accepts functions that take fewer parameters.
 */
type Layout = (remote: RemoteState, lights: LightNames) => RemoteRow[];

/** The keys by type of appliance; air conditioners have a component of their own. */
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
