import { expect, test } from 'vitest'
import { findPasswordErrors } from '@/account/settings/findPasswordErrors'

const [oldPassword, newPassword] = ['Abcdefg1', 'Bcdefgh2']

/** The entered passwords are the current one, the new one and its confirmation. */
test.each([
  { entered: ['', '', ''], hasPassword: true, errors: [] },
  { entered: ['', newPassword, newPassword], hasPassword: true, errors: ['currentPasswordIsEmpty'] },
  { entered: ['', newPassword, newPassword], hasPassword: false, errors: [] },
  { entered: ['', newPassword, oldPassword], hasPassword: false, errors: ['passwordsMismatch'] },
  { entered: [oldPassword, 'abcdefgh', 'abcdefgh'], hasPassword: true, errors: ['wrongFormat'] },
  { entered: [oldPassword, '', ''], hasPassword: true, errors: ['wrongFormat'] },
  { entered: [oldPassword, oldPassword, oldPassword], hasPassword: true, errors: ['newPassSameAsOld'] },
])(
  'entering the passwords $entered (hasPassword: $hasPassword) leads to the errors $errors',
  ({ entered: [current = '', next = '', confirmation = ''], hasPassword, errors }) => {
    const found = findPasswordErrors({ current, new: next, confirmation }, hasPassword)
    expect(Object.values(found).filter(Boolean)).toEqual(errors)
  },
)
