import { Directive } from '@angular/core';

/** For a field that is not the last thing to say in its form: Enter closes the keyboard and sends nothing. */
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
