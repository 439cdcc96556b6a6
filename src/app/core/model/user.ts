import { DefaultAppliance } from './infrared';

export interface User {
  _id: string;
  name?: string;
  email?: string;
  phone?: string;
  gender?: string;
  /** As in "Asia/Dubai". */
  timezone?: string;
  default_home?: string;
  current_home?: string;
  /** Ids of the user's homes. */
  homes?: string[];
  default_appliances?: Partial<Record<'tv' | 'stb' | 'ac', DefaultAppliance | null>>;
  loginType?: 'google' | 'password';
}

/** The last sign-in request, which is repeated when the session has expired. */
export interface UserLoginObject {
  email?: string;
  password?: string;
  loginType?: 'google' | 'password';
  partner?: string | null;
  [sent: string]: unknown;
}

export interface LoginSession {
  token: string;
  user: User;
}
