import { expect, test } from 'vitest'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { listFooterLinks } from './footerLinks'

test.each([
  ['first edition', 'qor', false, 'library extracts about faq | assessment courses blog contact'],
  ['second edition', 'vorla', false, 'library extracts search faq | about courses blog contact'],
  ['blog', 'qor', true, 'library about faq | courses blog contact'],
] as const)('%s', (_, brand, isBlog, expected) => {
  const lists = listFooterLinks({ brand, isBlog, coursesUrl: 'courses', blogUrl: 'blog' })
  const shown = lists.map((entries) => entries.map(({ page, url }) => page ?? url ?? 'contact').join(' '))
  expect(shown.join(' | ')).toBe(expected)
})

test('a deployment without blog and courses has no links to them', () => {
  const [, last] = listFooterLinks({ brand: 'qor', isBlog: false, coursesUrl: '', blogUrl: '' })
  expect(last?.map(({ page, popup }) => page ?? popup)).toEqual([
    RouteNames.ASSESSMENT,
    PopupNames.CONTACT_US_POPUP,
  ])
})
