import { inject } from '@angular/core';
import { Programme } from '../../core/model/guide';
import { reading } from '../../core/pages/reading';
import { DataService } from '../../core/rest/data.service';
import { GuideBox } from '../box/guide-box';

/** Reads of which airings the user will be reminded; the box keeps them. */
export function storedReminders(box: () => GuideBox) {
  const ds = inject(DataService);
  let before: readonly Programme[] = [];
  const stored = reading<{ upid?: Programme }[]>(
    (ok, err) => {
      const { id, reminders } = box();
      before = reminders();
      ds.getReminders(String(id), ok, err, false);
    },
    (found) => {
      const { reminders } = box();
      // Changed by the user meanwhile: the answer may not know of it.
      if (reminders() !== before) stored.load();
      else reminders.set(found.flatMap(({ upid }) => upid ?? []));
    },
  );
  return stored;
}
