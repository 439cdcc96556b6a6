/*
 * Declares a component with an empty template, whose method has no statements.
 */
import { Component } from '@angular/core';

@Component({ selector: 'guide-channels-tab', template: '' })
export class ChannelsTab {
  enter() {
    // Reads anew.
  }
}
