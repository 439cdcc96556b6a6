/*
 * Lets the user set or cancel the auto-off timer of the switch in a `Visit`. `set` leads through a
 * prompt to `setTo`, which checks the minutes before posting them; `cancel` posts once the user
 * has confirmed. In both, `write` gets the visit and the changed fields only after the cloud has
 * accepted them.
 */
import { inject } from '@angular/core';
import { AlertService } from '../core/dialogs/alert.service';
import { confirmThen } from '../core/dialogs/confirm-then';
import { Say } from '../core/dialogs/say.service';
import { ownId } from '../core/help/own-id';
import { SwitchAppliance } from '../core/model/device';
import { DataService } from '../core/rest/data.service';

/**
 * 24 * 60 is 1440, which is itself still allowed.
 */
const longestMinutes = 24 * 60;

/**
 * `write` receives this same object back, so a caller can tell which switch the changes belong to,
 * even if the answer comes late.
 */
interface Visit {
  readonly switch: SwitchAppliance;
}

/** Sets and cancels the timer that turns a switch off; `write` takes what the cloud agreed to. */
export function autoTurnOff(write: (visit: Visit, changes: object) => void) {
  // These calls need an injection context, so `autoTurnOff` has to run while a component or
  // service is being constructed.
  const ds = inject(DataService);
  const alert = inject(AlertService);
  const say = inject(Say);
  const ask = confirmThen();

  // The prompt yields text, of which `parseInt` keeps the leading whole number: '90 min' becomes
  // 90. Text such as 'soon' becomes NaN, for which `>= 0` is false, so it gets the same message as
  // -5.
  function setTo(minutes: number, visit: Visit) {
    // What holds no number is no time either.
    if (!(minutes >= 0))
      return say.alert('SwitchStatsPage.invalidTime', 'SwitchStatsPage.invalidTime1');
    if (minutes > longestMinutes)
      return say.alert('SwitchStatsPage.invalidTime', 'SwitchStatsPage.invalidTime2');
    // Taken from the record before the request starts. A switch without a `device_id` sends an
    // empty string.
    const { _id, switch_no, device_id = '' } = visit.switch;
    ds.postAutoTurnOffSwitch(
      { switchapp_id: ownId(_id), switch_no, device_id, status: true, time: minutes },
      () => {
        write(visit, { autooff_status: true, autooff_time: minutes });
        say.alert('common.success', 'SwitchStatsPage.successBody', { minutes });
      },
      () => undefined,
    );
  }

  return {
    set(visit: Visit) {
      const placeholder = say.text('SwitchStatsPage.promptPlaceholder');
      void alert.showPrompt(
        say.text('SwitchStatsPage.promtTitle'),
        say.text('SwitchStatsPage.promptBody'),
        [{ name: 'time', placeholder, attributes: { inputmode: 'numeric' } }],
        say.text('common.cancel'),
        () => undefined,
        say.text('common.save'),
        ({ time = '' }) => setTo(parseInt(time, 10), visit),
      );
    },

    cancel(visit: Visit) {
      void ask(
        {
          head: 'SwitchStatsPage.cancelTimer',
          text: 'SwitchStatsPage.cancelText',
          cancel: 'SwitchStatsPage.goBack',
          ok: 'SwitchStatsPage.cancelTimer',
        },
        (ok, err) => {
          // Built only when the request is made, after confirmation. Unlike the body in `setTo`,
          // it names the switch by its id alone.
          const body = { switchapp_id: ownId(visit.switch._id), status: false, time: 0 };
          ds.postAutoTurnOffSwitch(body, ok, err);
        },
        () => {
          write(visit, { autooff_status: false, autooff_time: 0 });
          say.alert('common.success', 'SwitchStatsPage.timerCanceled');
        },
      );
    },
  };
}
