import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { failureText } from '../../core/utils/failure-text';
import { makeErrObj } from '../../core/model/http-error';

/**
 * Shows why the cloud refused a sign-in or sign-up. The client shows no alerts for these requests. An
 * aborted one concerned another user.
 */
export function signInErrorAlert({ quoteErr = false } = {}) {
  const say = inject(Say);

  return (failure = makeErrObj()) => {
    if (failure.aborted) return;
    const { heading, text } = failureText(failure, {
      ignoreHead: true,
      heading: 'common.error',
      quoteErr,
      fallback: 'common.unknownError',
    });
    say.alert(heading, text);
  };
}
