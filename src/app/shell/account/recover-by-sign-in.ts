import { inject } from '@angular/core';
import { Err, isResponseLost, Ok } from '../../core/model/http-error';
import { LoginSession, UserLoginObject } from '../../core/model/user';
import { DataService } from '../../core/rest/data.service';

type Account = Required<Pick<UserLoginObject, 'email' | 'password' | 'partner'>>;

/**
 * Wraps the error callback of a request that uses up a one-time code. If a response was lost, the
 * code may have been accepted: a sign-in finds out.
 */
export function recoverBySignIn() {
  const ds = inject(DataService);
  let mayHaveSucceeded = false;
  return ({ email, password, partner }: Account, ok: Ok<LoginSession>, err: Err): Err =>
    (failure) => {
      mayHaveSucceeded ||= isResponseLost(failure);
      if (!mayHaveSucceeded || failure?.aborted) return err(failure);
      ds.postLogin({ email, password, partner, loginType: 'password' }, ok, () => err(failure));
    };
}
