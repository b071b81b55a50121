import { expect, test } from 'vitest'
import { findProfilePasswordErrors } from '@/account/profile/findProfilePasswordErrors'

const [oldPassword, newPassword] = ['Abcdefg1', 'Bcdefgh2']
const incorrect = 'ValidationError.Register.password.incorrect'
const sameAsOld = 'ValidationError.Register.password.shouldNotMatch'
const mismatch = 'ValidationError.Register.password.mismatch'

/** The entered passwords are the current one, the new one and its confirmation. */
test.each([
  { entered: ['', '', ''], errors: {} },
  { entered: ['', '', newPassword], errors: { current: incorrect, new: incorrect } },
  { entered: [oldPassword, '', ''], errors: { new: incorrect } },
  { entered: ['', newPassword, newPassword], errors: { current: incorrect } },
  { entered: [oldPassword, oldPassword, oldPassword], errors: { new: sameAsOld } },
  { entered: [oldPassword, newPassword, oldPassword], errors: { confirmation: mismatch } },
  { entered: [oldPassword, 'abcdefgh', 'abcdefgh'], errors: { new: 'ValidationError.password' } },
])('entering the passwords $entered leads to the errors $errors', ({ entered, errors }) => {
  const [current = '', next = '', confirmation = ''] = entered
  expect(findProfilePasswordErrors({ current, new: next, confirmation }, true)).toEqual(errors)
})
