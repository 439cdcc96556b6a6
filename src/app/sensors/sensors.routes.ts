/*
 * Maps page names to dynamic imports, so their code loads on demand.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const sensorsPages = lazyPages({
  MotorSwitchesPage: () => import('./motor-switches.page'),
  ThermostatPage: () => import('./thermostat.page'),
});
