import { expect, test } from 'vitest'
import { findPasswordErrors } from '@/account/settings/findPasswordErrors'

const [old, fresh] = ['Abcdefg1', 'Bcdefgh2']

test.each([
  { typed: ['', '', ''], hasPassword: true, errors: [] },
  { typed: ['', fresh, fresh], hasPassword: true, errors: ['currentPasswordIsEmpty'] },
  { typed: ['', fresh, fresh], hasPassword: false, errors: [] },
  { typed: ['', fresh, old], hasPassword: false, errors: ['passwordsMismatch'] },
  { typed: [old, 'abcdefgh', 'abcdefgh'], hasPassword: true, errors: ['wrongFormat'] },
  { typed: [old, '', ''], hasPassword: true, errors: ['wrongFormat'] },
  { typed: [old, old, old], hasPassword: true, errors: ['newPassSameAsOld'] },
])('$typed: $errors', ({ typed: [current = '', next = '', confirmation = ''], hasPassword, errors }) => {
  const found = findPasswordErrors({ current, new: next, confirmation }, hasPassword)
  expect(Object.values(found).filter(Boolean)).toEqual(errors)
})
