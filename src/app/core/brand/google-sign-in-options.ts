import { PhoneKind } from '../../platform/phone/phone';

export interface GoogleSignInOptions {
  scopes: string;
  webClientId: string;
  /** Requests a server authorisation code. */
  offline: boolean;
}

/** The brand's options for signing in with Google. */
export const googleSignInOptions = (phone: PhoneKind): GoogleSignInOptions => ({
  scopes: 'profile email openid',
  webClientId: `${BRAND.toLowerCase()}-${phone === 'ios' ? 'ios' : 'android'}.apps.example`,
  offline: true,
});
