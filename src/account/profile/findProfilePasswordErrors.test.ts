import { expect, test } from 'vitest'
import { findProfilePasswordErrors } from '@/account/profile/findProfilePasswordErrors'

const [old, fresh] = ['Abcdefg1', 'Bcdefgh2']
const incorrect = 'ValidationError.Register.password.incorrect'

test.each([
  { typed: ['', '', ''], errors: {} },
  { typed: ['', '', fresh], errors: { current: incorrect, new: incorrect } },
  { typed: [old, '', ''], errors: { new: incorrect } },
  { typed: ['', fresh, fresh], errors: { current: incorrect } },
  { typed: [old, old, old], errors: { new: 'ValidationError.Register.password.shouldNotMatch' } },
  { typed: [old, fresh, old], errors: { confirmation: 'ValidationError.Register.password.mismatch' } },
  { typed: [old, 'abcdefgh', 'abcdefgh'], errors: { new: 'ValidationError.password' } },
])('$typed: $errors', ({ typed: [current = '', next = '', confirmation = ''], errors }) => {
  expect(findProfilePasswordErrors({ current, new: next, confirmation }, true)).toEqual(errors)
})
