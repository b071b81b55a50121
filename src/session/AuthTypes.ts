/** The ways to sign in; the server has an action for each of the first, second and last. */
export const AuthTypes = {
  EMAIL: 'email',
  OAUTH: 'oauth',
  GOOGLE: 'google',
  FACEBOOK: 'facebook',
  HASHCODE: 'hashcode',
} as const
