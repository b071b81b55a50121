/*
 * Collects the instructions that `UserService.persistUserProfile` sends along with a profile. A
 * new instance asks for no change of password or email address, and setters that return the
 * instance can be chained to request one.
 */
import {
  PasswordPersistingModeEnum,
  type PasswordPersistingMode,
} from '@/core/constants/account/PasswordPersistingModeEnum'

/** Sent with a saved profile. Tells the server whether to change the password and the email address. */
export class ProfilePersistingInfo {
  passwordPersistingModeEnum: PasswordPersistingMode = PasswordPersistingModeEnum.PASSWORD_WITHOUT_CHANGES
  passwordConfirmation: string | undefined = ''
  newPassword: string | undefined = ''
  changeEmail = false

  constructor(readonly newUser = false) {}

  setPasswordPersistingMode(mode: PasswordPersistingMode): this {
    this.passwordPersistingModeEnum = mode
    return this
  }

  /**
   * Does not touch the persisting mode, which has to be set separately with
   * `setPasswordPersistingMode`.
   */
  setNewPassword(password: string | undefined): this {
    this.newPassword = password
    return this
  }

  setPasswordConfirmation(password: string | undefined): this {
    this.passwordConfirmation = password
    return this
  }

  setChangeEmail(changeEmail: boolean): this {
    this.changeEmail = changeEmail
    return this
  }
}
