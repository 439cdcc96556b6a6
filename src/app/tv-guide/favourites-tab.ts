/*
 * Declares a component that draws nothing and whose method is empty.
 */
import { Component } from '@angular/core';

@Component({ selector: 'guide-favourites-tab', template: '' })
export class FavouritesTab {
  enter() {
    // Reads anew.
  }
}
