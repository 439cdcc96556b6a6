import { lazyPages } from '../core/pages/pages';

export const sensorsPages = lazyPages({
  MotorSwitchesPage: () => import('./motor-switches.page'),
  ThermostatPage: () => import('./thermostat.page'),
});
