import { createHmac, timingSafeEqual } from 'node:crypto';

export interface Claims {
  _id: string;
  homes: string[];
  is_demo: 0 | 1;
  /** The token's own id. */
  jti: string;
  /** How often the password had been changed by then. */
  password_changes: number;
  iat: number;
  exp: number;
}

/** Constant, so that sessions survive a restart of the simulator. */
const SIGNING_KEY = 'only for the simulator';

const encode = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url');
const sign = (text: string) => createHmac('sha256', SIGNING_KEY).update(text).digest();

export function issueToken(claims: Claims): string {
  const text = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
  return `${text}.${sign(text).toString('base64url')}`;
}

/** The claims of a token with a valid signature that has not expired. */
export function verifyToken(token: string, now: number): Claims | undefined {
  const [head, body, signature = ''] = token.split('.');
  const given = Buffer.from(signature, 'base64url');
  const expected = sign(`${head}.${body}`);
  if (!body || given.length !== expected.length || !timingSafeEqual(given, expected))
    return undefined;
  const claims = JSON.parse(Buffer.from(body, 'base64url').toString()) as Claims;
  return claims.exp * 1000 > now ? claims : undefined;
}
