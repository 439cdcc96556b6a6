import { User } from '../model/user';

/** The home that a user starts in. */
export const startingHome = (user: Partial<User>) => user.default_home || user.homes?.[0];

interface HomeKeeper {
  getUser(): Partial<User>;
  getDefaultHome(): string | null;
  setDefaultHome(home: string | undefined): void;
}

/**
 * Gives a user who has homes a default one; the current home follows it when it is next read.
 * Answers a default home that the account does not name yet, for the caller to save there.
 */
export function ensureHome(local: HomeKeeper): string | undefined {
  if (local.getDefaultHome()) return undefined;
  const user = local.getUser();
  local.setDefaultHome(startingHome(user));
  return user.default_home ? undefined : startingHome(user);
}
