import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { failureText } from '../../core/utils/failure-text';
import { makeErrObj } from '../../core/model/http-error';

/** Says why the cloud let nobody in: the gateway leaves the wording of these requests to the screen. */
export function signInErrorAlert({ errInQuotes: quoteErr = false } = {}) {
  const say = inject(Say);

  return (failure = makeErrObj()) => {
    const { heading, text } = failureText(failure, {
      ignoreHead: true,
      heading: 'common.error',
      quoteErr,
      fallback: 'common.unknownError',
    });
    say.alert(heading, text);
  };
}
