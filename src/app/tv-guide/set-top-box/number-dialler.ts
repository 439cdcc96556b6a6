import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { channelDialler, TuneLog } from './channel-tuner';
import { SetTopBox } from './set-top-box';

/** Tunes a set-top box to a number; when it cannot, the user learns why. Answers whether it was sent. */
export function numberDialler() {
  const say = inject(Say);
  const dial = channelDialler();
  const underWay = new Set<string>();
  const tune = async (box: SetTopBox, number: string, wanted?: TuneLog) => {
    await box.whenRemoteLoaded();
    const canDial = box.remoteControl();
    const tuning = canDial && box.tuningForNumber(number);
    if (tuning) return dial(box, tuning, wanted);
    if (canDial) say.toast('EpgMainPage.invalidNumber');
    else say.alert('EpgMainPage.cannotChange', 'EpgMainPage.notify');
    return false;
  };
  return async (box: SetTopBox, number: string, wanted?: TuneLog): Promise<boolean> => {
    // The box would take a number that comes twice for a longer one.
    if (underWay.has(number)) return false;
    underWay.add(number);
    return tune(box, number, wanted).finally(() => underWay.delete(number));
  };
}
