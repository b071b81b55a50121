import { expect, test } from 'vitest'
import { findLinkedSlug } from '@/start/links/openLinkedPublication'

test.each([
  ['/master/collection/some-book/', 'some-book'],
  ['/collection/mastermind/', 'mastermind'],
  ['/master/', undefined],
])('the slug in the path %s is %s', (uri, slug) => {
  expect(findLinkedSlug(uri, 'master')).toBe(slug)
})
