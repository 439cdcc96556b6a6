import { inject } from '@angular/core';
import { Err, hasResponse, Ok } from '../../core/model/http-error';
import { LoginSession, UserLoginObject } from '../../core/model/user';
import { DataService } from '../../core/rest/data.service';

type Account = Required<Pick<UserLoginObject, 'email' | 'password' | 'partner'>>;

/**
 * Hears the failures of an order that a one-time code completes. Once an answer to it was lost the code
 * may be used up, and only a sign-in tells whether it counts.
 */
export function recoverBySignIn() {
  const ds = inject(DataService);
  let mayHaveSucceeded = false;
  return ({ email, password, partner }: Account, ok: Ok<LoginSession>, err: Err): Err =>
    (failure) => {
      mayHaveSucceeded ||= !hasResponse(failure);
      if (!mayHaveSucceeded) return err(failure);
      ds.postLogin({ email, password, partner, loginType: 'password' }, ok, () => err(failure));
    };
}
