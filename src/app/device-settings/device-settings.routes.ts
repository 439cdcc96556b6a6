import { pages } from '../core/pages/pages';

export const deviceSettingsPages = pages({
  SwitchBoardDisplayPage: () => import('./switch-board-display.page'),
});
