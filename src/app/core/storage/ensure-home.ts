import { User } from '../model/user';

/** The home that is shown after sign-in. */
export const initialHome = (user: Partial<User>) => user.default_home || user.homes?.[0];

interface HomeStorage {
  getUser(): Partial<User>;
  setUser(user: Partial<User>): void;
  getDefaultHome(): string | null;
  setDefaultHome(home: string | undefined): void;
}

/**
 * Sets the user's default home if it is missing. Returns it when the account does not have it yet,
 * for the caller to save it there.
 */
export function ensureHome(local: HomeStorage): string | undefined {
  const user = local.getUser();
  // The home chosen on this phone takes precedence over that of the account.
  if (!local.getDefaultHome()) local.setDefaultHome(initialHome(user));
  if (user.default_home) return undefined;
  const unsaved = initialHome(user);
  if (unsaved) local.setUser({ ...user, default_home: unsaved });
  return unsaved;
}
