/*
 * Turns each usage event into an `analytics` report to the simulator, one small object per call.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Analytics } from './analytics';

@Service()
export class BrowserAnalytics implements Analytics {
  private readonly simulator = inject(SimulatorLink);

  start = (tracker: string) => this.report({ tracker });
  setUser = (user: string) => this.report({ user });
  setAppVersion = (version: string) => this.report({ version });
  addDimension = (dimension: number, value: string) => this.report({ dimension, value });
  trackView = (view: string) => this.report({ view });

  /**
   * Initialised after the fields that use it, which works because they look it up when they are
   * called. Being async, it gives them the promise that the interface asks for.
   */
  private report = async (what: object) => this.simulator.report('analytics', what);
}
