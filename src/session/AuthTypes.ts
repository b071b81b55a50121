/**
 * The ways to sign in. EMAIL, OAUTH and HASHCODE are also actions of the server's `Session` controller. GOOGLE and
 * FACEBOOK are providers, whose users sign in with OAUTH.
 */
export const AuthTypes = {
  EMAIL: 'email',
  OAUTH: 'oauth',
  GOOGLE: 'google',
  FACEBOOK: 'facebook',
  HASHCODE: 'hashcode',
} as const
