import { expect, test } from 'vitest'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { setDestinations } from '@/core/Destinations'
import { listFooterLinks } from './footerLinks'

const allPages = Object.values(RouteNames)

test.each([
  ['first edition', 'qor', false, allPages, 'library extracts about faq | assessment courses blog contact'],
  ['second edition', 'vorla', false, allPages, 'library extracts search faq | about courses blog contact'],
  ['blog', 'qor', true, allPages, 'library about faq | courses blog contact'],
  ['library page alone', 'qor', false, ['library'], 'library | courses blog contact'],
] as const)('%s', (_, brand, isBlog, pages, expected) => {
  setDestinations({ pages: [...pages], popups: [PopupNames.CONTACT_US_POPUP] })
  const lists = listFooterLinks({ brand, isBlog, coursesUrl: 'courses', blogUrl: 'blog' })
  const shown = lists.map((entries) => entries.map(({ page, url }) => page ?? url ?? 'contact').join(' '))
  expect(shown.join(' | ')).toBe(expected)
})

test('a deployment without blog and courses has no links to them', () => {
  setDestinations({ pages: allPages, popups: [PopupNames.CONTACT_US_POPUP] })
  const [, last] = listFooterLinks({ brand: 'qor', isBlog: false, coursesUrl: '', blogUrl: '' })
  expect(last?.map(({ page, popup }) => page ?? popup)).toEqual([
    RouteNames.ASSESSMENT,
    PopupNames.CONTACT_US_POPUP,
  ])
})
