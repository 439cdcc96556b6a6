import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { Err, hasResponse, Ok } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { Request } from '../core/requests';
import { CloudApi, DataService } from '../core/rest/data.service';

/**
 * Sends feedback that is given once, thanks for it, and leaves. The cloud is asked first whether it has
 * any: another phone may have given it, or its answer to the attempt before was lost.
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
    send(request: Request<unknown>, thanks: string, failed?: Err) {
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
      const done = (isSent: boolean) => {
        mayHaveArrived = false;
        // What stands open over the page goes with it.
        const left = leave();
        if (isSent) say.toast(thanks);
        else say.alert('SurveyFormListPage.sorry', 'SurveyFormListPage.sorryText');
        return left;
      };
      sending.send(attempt, done, failed);
    },
  };
}
