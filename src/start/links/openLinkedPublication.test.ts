import { expect, test } from 'vitest'
import { findLinkedSlug } from '@/start/links/openLinkedPublication'

test.each([
  ['/master/collection/some-book/', 'some-book'],
  ['/collection/mastermind/', 'mastermind'],
  ['/master/', undefined],
])('%s leads to %s', (uri, slug) => {
  expect(findLinkedSlug(uri, 'master')).toBe(slug)
})
