import { inject, signal } from '@angular/core';
import { sorter } from '../../core/help/values';
import { newestOnly } from '../../core/pages/attempts';
import { whenOnline } from '../../core/pages/when-online';
import { DataService } from '../../core/rest/data.service';
import { Brand } from './brand';

const pageLength = 20;

/** Television providers as the cloud finds them for a text, a page at a time. */
export function providerSearch() {
  const ds = inject(DataService);
  const newest = newestOnly();
  const value = signal<Brand[] | undefined>(undefined);
  const state = signal<'loading' | 'failed' | 'read'>('loading');
  /** No more pages follow. */
  const hasEnded = signal(false);
  let sought = '';
  let offset = 0;

  function load() {
    state.set('loading');
    const take = newest((answer?: Brand[]) => {
      const isFirst = offset === 0;
      state.set(answer ? 'read' : 'failed');
      // What was found for another text does not stand under this one.
      if (!answer) return void (isFirst && value.set(undefined));
      offset += pageLength;
      hasEnded.set(!answer.length);
      value.update((known) => (isFirst ? sorter(answer, 'name') : [...(known ?? []), ...answer]));
    });
    ds.getCableProviders(sought, null, null, pageLength, offset, take, () => take());
  }
  whenOnline(() => state() === 'failed' && load());

  return {
    value,
    state: state.asReadonly(),
    hasEnded: hasEnded.asReadonly(),
    /** Reads the next page, or the one that failed. */
    load,
    search(text: string) {
      sought = text;
      offset = 0;
      hasEnded.set(false);
      load();
    },
  };
}
