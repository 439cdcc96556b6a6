import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { Err, hasResponse, Ok } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { Request } from '../core/requests';
import { CloudApi, DataService } from '../core/rest/data.service';

/**
 * Sends feedback that can be given only once. Asks the cloud first: it may have arrived without a
 * response, or another phone may have sent it.
 */
export function feedbackOnce(
  isGiven: (ds: CloudApi, ok: Ok<boolean>, err: Err) => void,
  leave: () => unknown,
) {
  const ds = inject(DataService);
  const say = inject(Say);
  const sending = exclusiveRequest();
  let mayHaveArrived = false;

  return {
    busy: sending.busy,
    send(request: Request<unknown>, thanksText: string, onError?: Err) {
      const attempt: Request<boolean> = (ok, err) => {
        const post = () =>
          request(
            () => ok(true),
            (failure) => {
              const fail = () => err(failure);
              if (hasResponse(failure)) return fail();
              mayHaveArrived = true;
              return isGiven(ds.background, (given) => (given ? ok(true) : fail()), fail);
            },
          );
        isGiven(ds, (given) => (given ? ok(mayHaveArrived) : post()), err);
      };
      const onSuccess = (isSent: boolean) => {
        mayHaveArrived = false;
        // Leaves first, because this also closes overlays such as the alert below.
        const leaving = leave();
        if (isSent) say.toast(thanksText);
        else say.alert('SurveyFormListPage.sorry', 'SurveyFormListPage.sorryText');
        return leaving;
      };
      sending.send(attempt, onSuccess, onError);
    },
  };
}
