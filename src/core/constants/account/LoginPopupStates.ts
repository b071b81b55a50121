export const LoginPopupStates = {
  LOGIN_BY_EMAIL: 'logginByEmail',
  FORGOT_PASSWORD: 'forgotPassword',
  FORGOT_PASSWORD_DONE: 'forgotPasswordDone',
  REGISTRATION: 'registration',
  REGISTRATION_DONE: 'registrationDone',
} as const

export type LoginPopupState = (typeof LoginPopupStates)[keyof typeof LoginPopupStates]
