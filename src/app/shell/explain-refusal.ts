import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { makeErrObj } from '../core/model/http-error';
import { failureText } from '../core/rest/failure-text';

/** Says why the cloud let nobody in: the gateway leaves the wording of these requests to the screen. */
export function explainRefusal({ errAsJson = false } = {}) {
  const say = inject(Say);

  return (failure = makeErrObj()) => {
    const { heading, text } = failureText(failure, {
      withoutHead: true,
      heading: 'common.error',
      errAsJson,
      unknown: 'common.unknownError',
    });
    say.alert(heading, text);
  };
}
