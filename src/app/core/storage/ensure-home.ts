import { User } from '../model/user';

/** The home that a user starts in. */
export const initialHome = (user: Partial<User>) => user.default_home || user.homes?.[0];

interface HomeStorage {
  getUser(): Partial<User>;
  setUser(user: Partial<User>): void;
  getDefaultHome(): string | null;
  setDefaultHome(home: string | undefined): void;
}

/**
 * Gives a user who has homes a default one; the current home follows it when it is next read.
 * Answers a default home that the account does not name yet, for the caller to save there.
 */
export function ensureHome(local: HomeStorage): string | undefined {
  const user = local.getUser();
  // Whoever asked for the home in use before has chosen it on this phone alone.
  if (!local.getDefaultHome()) local.setDefaultHome(initialHome(user));
  if (user.default_home) return undefined;
  const unsaved = initialHome(user);
  if (unsaved) local.setUser({ ...user, default_home: unsaved });
  return unsaved;
}
