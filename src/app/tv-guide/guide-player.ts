/*
 * Wraps a channel tuner with one set of message keys, and names the programme in a toast after a
 * change of channel.
 */
import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { Programme } from '../core/model/guide';
import { channelTuner } from './channel-tuner';
import { GuideBox } from './guide-box';

/** Tunes the box from the guide's own tabs. */
export function guidePlayer() {
  // Needs an injection context, so guidePlayer() is called where fields are initialised, as in
  // NowRow.
  const say = inject(Say);
  const tune = channelTuner({
    cannot: ['EpgMainPage.cannotChange', 'EpgMainPage.notify'],
    ok: 'EpgMainPage.switchToChannel',
    switching: 'EpgMainPage.switchingTo',
    invalid: 'EpgMainPage.invalidNumber',
  });
  return async (box: GuideBox, channel: string, airing?: Programme) => {
    const way = await tune(box, channel, airing);
    // Without an airing there is no name to show.
    if (airing && way === 'channel')
      say.topToast('EpgMainPage.playing', { name: airing.program.name ?? '' });
    return way;
  };
}
