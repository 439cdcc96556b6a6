import { PhoneKind } from '../../platform/phone/phone';

export interface GoogleSignInOptions {
  scopes: string;
  webClientId: string;
  /** Asks for a server authorisation code. */
  offline: boolean;
}

/** How this brand signs in with Google. */
export const googleSignInOptions = (phone: PhoneKind): GoogleSignInOptions => ({
  scopes: 'profile email openid',
  webClientId: `${BRAND.toLowerCase()}-${phone === 'ios' ? 'ios' : 'android'}.apps.example`,
  offline: true,
});
