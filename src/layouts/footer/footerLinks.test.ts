/*
 * Compares the pages, URLs and order of the links in both columns for each edition and for the
 * blog, then checks a deployment without external sites.
 */
import { expect, test } from 'vitest'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { listFooterLinks } from './footerLinks'

test.each([
  ['the Qor edition', 'qor', false, 'library extracts about faq | assessment courses blog contact'],
  ['the Vorla edition', 'vorla', false, 'library extracts search faq | about courses blog contact'],
  ['the blog', 'qor', true, 'library about faq | courses blog contact'],
] as const)('the footer of %s has the right links', (_title, brand, isBlog, expected) => {
  const lists = listFooterLinks({ brand, isBlog, coursesUrl: 'courses', blogUrl: 'blog' })
  // The contact entry has only a popup, neither a page nor a URL, so it falls through to the fixed
  // word.
  const shown = lists.map((entries) => entries.map(({ page, url }) => page ?? url ?? 'contact').join(' '))
  expect(shown.join(' | ')).toBe(expected)
})

// An entry with an empty URL is dropped, while entries without a URL property stay.
test('the footer has no links to the blog and the courses if the deployment has none', () => {
  const [, last] = listFooterLinks({ brand: 'qor', isBlog: false, coursesUrl: '', blogUrl: '' })
  expect(last?.map(({ page, popup }) => page ?? popup)).toEqual([
    RouteNames.ASSESSMENT,
    PopupNames.CONTACT_US_POPUP,
  ])
})
