/*
 * Runs the checks of the name, email address and new password on sample texts, and expects the key
 * of an error message, or undefined for a valid text.
 */
import { expect, test } from 'vitest'
import { findEmailError, findNameError, findNewPasswordError } from '@/session/signIn/forms/fieldErrors'

const format = 'ValidationError.password'

// The four passwords with the error `format` each break one rule: no capital letter, seven
// characters instead of eight, a dot, and a space. An empty password gets a different key.
test.each([
  [findNameError, 'Anne-Marie Lee', undefined],
  [findNameError, "O'Neill", 'ValidationError.Register.name.wrongFormat'],
  [findNameError, '', 'ValidationError.Register.name.empty'],
  [findEmailError, 'a@b.example', undefined],
  [findEmailError, 'a@b', 'ValidationError.email'],
  [findNewPasswordError, 'Abcdefg1', undefined],
  [findNewPasswordError, 'abcdefg1', format],
  [findNewPasswordError, 'Abcdef1', format],
  [findNewPasswordError, 'Abcdefg.1', format],
  [findNewPasswordError, 'Abc defg1', format],
  [findNewPasswordError, '', 'ValidationError.loginPassword'],
])('%#: "%s"', (findError, text, error) => expect(findError(text)).toBe(error))
