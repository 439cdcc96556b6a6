import { LiveSwitch } from '../core/devices/live-device';

/**
 * Adds a tile's record to what a page is opened with, as `switch`. It is always the one that the
 * tile shows: under an open page the list may be loaded again, and brings new records.
 */
export function withRecord<State extends object>(tile: LiveSwitch, state: State) {
  const first = tile.record()!;
  return {
    ...state,
    get switch() {
      return tile.record() ?? first;
    },
  };
}
