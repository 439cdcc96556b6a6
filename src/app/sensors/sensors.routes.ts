import { pages } from '../core/pages/pages';

export const sensorsPages = pages({
  MotorSwitchesPage: () => import('./motor-switches.page'),
  ThermostatPage: () => import('./thermostat.page'),
});
