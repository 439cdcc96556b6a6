/*
 * Declares a component without content, whose method does nothing.
 */
import { Component } from '@angular/core';

@Component({ selector: 'guide-later-tab', template: '' })
export class LaterTab {
  enter() {
    // Reads anew.
  }
}
