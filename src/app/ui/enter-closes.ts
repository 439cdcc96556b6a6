import { Directive } from '@angular/core';

/** For a field that is not the last thing to say in its form: Enter closes the keyboard and sends nothing. */
@Directive({ selector: 'ui-field[enterCloses]', host: { '(keydown.enter)': 'close($event)' } })
export class EnterCloses {
  protected close(event: Event) {
    event.preventDefault();
    (event.target as HTMLElement).blur();
  }
}
