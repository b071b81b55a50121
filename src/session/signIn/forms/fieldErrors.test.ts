import { expect, test } from 'vitest'
import { findEmailError, findNameError, findNewPasswordError } from '@/session/signIn/forms/fieldErrors'

const wrongFormat = 'ValidationError.password'

test.each([
  ['name', 'Anne-Marie Lee', undefined, findNameError],
  ['name', "O'Neill", 'ValidationError.Register.name.wrongFormat', findNameError],
  ['name', '', 'ValidationError.Register.name.empty', findNameError],
  ['email', 'a@b.example', undefined, findEmailError],
  ['email', 'a@b', 'ValidationError.email', findEmailError],
  ['new password', 'Abcdefg1', undefined, findNewPasswordError],
  ['new password', 'abcdefg1', wrongFormat, findNewPasswordError],
  ['new password', 'Abcdef1', wrongFormat, findNewPasswordError],
  ['new password', 'Abcdefg.1', wrongFormat, findNewPasswordError],
  ['new password', 'Abc defg1', wrongFormat, findNewPasswordError],
  ['new password', '', 'ValidationError.loginPassword', findNewPasswordError],
])('in the field "%s", the text "%s" has the error %s', (_title, text, error, findError) => {
  expect(findError(text)).toBe(error)
})
