/*
 * Marks the video player as unavailable on phones; `play` is the function that `noPlugin` returns.
 */
import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { VideoPlayer } from './video-player';

@Service()
export class PhoneVideoPlayer implements VideoPlayer {
  readonly isAvailable = false;
  play = noPlugin('NoPlugin.streams');
}
