/*
 * Lets the simulator play the phone's part in the life cycle: its events run the handlers, and
 * leaving the application goes back to it as a report.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { AppLifecycle } from './app-lifecycle';

@Service()
export class BrowserAppLifecycle implements AppLifecycle {
  private readonly simulator = inject(SimulatorLink);

  constructor() {
    // Sent on as a DOM event, so code that listens for `backbutton` on the document needs to know
    // nothing of the simulator.
    this.simulator.on('back', () => document.dispatchEvent(new Event('backbutton')));
  }

  onPause = (handler: () => void) => this.simulator.on('pause', handler);
  onResume = (handler: () => void) => this.simulator.on('resume', handler);

  showApplication = () => Promise.resolve();

  async exit() {
    // The page itself stays open.
    this.simulator.report('exit');
  }
}
