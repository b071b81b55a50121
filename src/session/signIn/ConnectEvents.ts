/** Events that the forms in the sign-in popup emit. */
export const ConnectEvents = {
  TO_FORGOT_PASSWORD: 'toForgotPassword',
  TO_FORGOT_PASSWORD_DONE: 'toForgotPasswordDone',
  TO_REGISTRATION: 'toRegistration',
  REGISTRATION_DONE: 'registrationDone',
  LOGIN_BY_EMAIL: 'loginByEmail',
  SOCIAL_BUTTON_CLICK: 'socialButtonClick',
} as const

export interface ConnectAction {
  type: (typeof ConnectEvents)[keyof typeof ConnectEvents]
  /** Only sent with `LOGIN_BY_EMAIL`. The popup does not need it. */
  data?: { isLoggedIn: boolean }
}
