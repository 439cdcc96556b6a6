import { Service, signal } from '@angular/core';

/** The row of the settings tab that another page points to. Set before that tab exists. */
@Service()
export class HighlightedRow {
  readonly rowKey = signal('');
}
