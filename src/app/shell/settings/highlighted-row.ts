import { Service, signal } from '@angular/core';

/** The row of the settings tab that another screen has just pointed at, perhaps before that tab was ever open. */
@Service()
export class HighlightedRow {
  readonly rowKey = signal('');
}
