/*
 * Builds a function that tunes a box through channelTuner, announces the programme in a toast
 * where that fits, and returns the tuner's result to its caller.
 */
import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { Airing } from '../../core/model/guide';
import { channelTuner, TunerTexts } from './channel-tuner';
import { SetTopBox } from './set-top-box';

const guideWords: TunerTexts = {
  noRemote: ['EpgMainPage.cannotChange', 'EpgMainPage.notify'],
  confirmLabel: 'EpgMainPage.switchToChannel',
  switching: 'EpgMainPage.switchingTo',
  invalid: 'EpgMainPage.invalidNumber',
};

/** Tunes the box to a programme or a channel, and says what it plays. */
export function watchChannel(words = guideWords) {
  const say = inject(Say);
  const tune = channelTuner(words);
  return async (box: SetTopBox, channel: string, airing?: Airing) => {
    const way = await tune(box, channel, airing);
    // Any result other than 'channel', or a call without an airing, passes through without this
    // toast.
    if (airing && way === 'channel')
      say.topToast('EpgMainPage.playing', { name: airing.program.name ?? '' });
    return way;
  };
}
