/*
 * Offers two actions on a switch's auto-off timer: `set` prompts for minutes, and `cancel` asks
 * for confirmation. Both post to the same endpoint, with `status` telling them apart.
 * `applyChanges` and the success message run only once the cloud has accepted, so a failed request
 * leaves the caller's record as it was.
 */
import { inject } from '@angular/core';
import { LiveSwitch } from '../core/devices/live-device';
import { AlertService } from '../core/dialogs/alert.service';
import { confirmAndSend } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { stripCachePrefix } from '../core/utils/record-ids';
import { SwitchAppliance } from '../core/model/device';
import { DataService } from '../core/rest/data.service';

/**
 * One day, or 1440 minutes. The limit is inclusive: 1440 is sent, 1441 is refused.
 */
const maxMinutes = 24 * 60;

/**
 * Reads the record at the moment of sending. Without a record, the id is derived from an empty
 * string.
 */
const toSwitchId = ({ record }: LiveSwitch) => ({
  switchapp_id: stripCachePrefix(record()?._id ?? ''),
});

/**
 * Sets and cancels the timer that turns a switch off. `applyChanges` receives what the cloud has
 * saved.
 */
export function autoOffTimer(
  applyChanges: (liveSwitch: LiveSwitch, changes: Partial<SwitchAppliance>) => void,
) {
  // `inject` works only in an injection context, so call `autoOffTimer` from a field initializer
  // or constructor, not from an event handler.
  const ds = inject(DataService);
  const alert = inject(AlertService);
  const say = inject(Say);
  const confirm = confirmAndSend();

  // `parseInt` decides what arrives here: '12 min' gives 12, '7.5' gives 7, and 'abc' or an empty
  // field gives NaN. NaN fails every comparison, so the negated test catches it together with
  // negative numbers.
  function startTimer(minutes: number, liveSwitch: LiveSwitch) {
    // Also true for text without a number.
    if (!(minutes >= 0))
      return say.alert('SwitchStatsPage.invalidTime', 'SwitchStatsPage.invalidTime1');
    if (minutes > maxMinutes)
      return say.alert('SwitchStatsPage.invalidTime', 'SwitchStatsPage.invalidTime2');
    const { device, switchNo } = liveSwitch;
    ds.postAutoTurnOffSwitch(
      {
        ...toSwitchId(liveSwitch),
        switch_no: switchNo,
        device_id: device.id,
        status: true,
        time: minutes,
      },
      () => {
        // Repeats the values that were sent, as the response isn't read.
        applyChanges(liveSwitch, { autooff_status: true, autooff_time: minutes });
        say.alert('common.success', 'SwitchStatsPage.successBody', { minutes });
      },
      () => undefined,
    );
  }

  return {
    set(liveSwitch: LiveSwitch) {
      const placeholder = say.translate('SwitchStatsPage.promptPlaceholder');
      void alert.showPrompt(
        say.translate('SwitchStatsPage.promtTitle'),
        say.translate('SwitchStatsPage.promptBody'),
        [{ name: 'time', placeholder, attributes: { inputmode: 'numeric' } }],
        say.translate('common.cancel'),
        () => undefined,
        say.translate('common.save'),
        ({ time = '' }) => startTimer(parseInt(time, 10), liveSwitch),
      );
    },

    cancel(liveSwitch: LiveSwitch) {
      void confirm(
        {
          head: 'SwitchStatsPage.cancelTimer',
          text: 'SwitchStatsPage.cancelText',
          cancel: 'SwitchStatsPage.goBack',
          ok: 'SwitchStatsPage.cancelTimer',
        },
        (ok, err) =>
          ds.postAutoTurnOffSwitch({ ...toSwitchId(liveSwitch), status: false, time: 0 }, ok, err),
        () => {
          // Clears the time along with the status, matching the request above.
          applyChanges(liveSwitch, { autooff_status: false, autooff_time: 0 });
          say.alert('common.success', 'SwitchStatsPage.timerCanceled');
        },
      );
    },
  };
}
