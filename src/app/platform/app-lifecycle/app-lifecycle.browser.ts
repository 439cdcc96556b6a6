import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { AppLife } from './app-lifecycle';

@Service()
export class BrowserAppLife implements AppLife {
  private readonly surroundings = inject(Surroundings);

  constructor() {
    this.surroundings.on('back', () => document.dispatchEvent(new Event('backbutton')));
  }

  onPause = (handler: () => void) => this.surroundings.on('pause', handler);
  onResume = (handler: () => void) => this.surroundings.on('resume', handler);

  showApplication = () => Promise.resolve();

  async exit() {
    this.surroundings.did('exit');
  }
}
