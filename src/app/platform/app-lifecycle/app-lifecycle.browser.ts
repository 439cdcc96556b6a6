import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { AppLifecycle } from './app-lifecycle';

@Service()
export class BrowserAppLifecycle implements AppLifecycle {
  private readonly surroundings = inject(SimulatorLink);

  constructor() {
    this.surroundings.on('back', () => document.dispatchEvent(new Event('backbutton')));
  }

  onPause = (handler: () => void) => this.surroundings.on('pause', handler);
  onResume = (handler: () => void) => this.surroundings.on('resume', handler);

  showApplication = () => Promise.resolve();

  async exit() {
    this.surroundings.report('exit');
  }
}
