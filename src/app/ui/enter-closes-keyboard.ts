import { Directive } from '@angular/core';

/** Enter closes the keyboard instead of submitting the form. */
@Directive({
  selector: 'ui-field[enterCloses]',
  host: { '(keydown.enter)': 'closeKeyboard($event)' },
})
export class EnterClosesKeyboard {
  protected closeKeyboard(event: Event) {
    event.preventDefault();
    (event.target as HTMLElement).blur();
  }
}
