import { expect, test } from 'vitest'
import type { RouteLocationNormalized } from 'vue-router'
import { getNavigationState } from '@/start/context/getNavigationState'

const route = (name?: string, params = {}): RouteLocationNormalized => ({
  name,
  params,
  query: {},
  path: '',
  fullPath: '',
  hash: '',
  matched: [],
  meta: {},
  redirectedFrom: undefined,
})

const previous = [
  'previousRoute',
  'previousNotBookRoute',
  'previousNotAuthorRoute',
  'previousNotGenreRoute',
  'previousNotBookAndNotCollectionRoute',
]

test.each([
  ['library', {}, previous],
  ['slug', {}, ['previousRoute', 'previousNotAuthorRoute', 'previousNotGenreRoute']],
  ['author-authorSlug-faq', {}, ['previousRoute', 'previousNotBookRoute']],
  ['genre-genreSlug', {}, previous.filter((field) => field !== 'previousNotGenreRoute')],
  ['collection-id', {}, previous.filter((field) => field !== 'previousNotBookAndNotCollectionRoute')],
  [
    'about',
    { staticRedirectFromAbout: 'true' },
    previous.filter((field) => field !== 'previousNotBookRoute'),
  ],
])('leaving "%s" is remembered in the fields that may lead back there', (name, params, fields) => {
  const { nextRoute, ...left } = getNavigationState(route(name), route('search', params))
  expect(nextRoute).toBe('search')
  expect(left).toEqual(Object.fromEntries(fields.map((field) => [field, { name, query: {}, params: {} }])))
})

test('a page without a name is no page to go back to', () => {
  expect(getNavigationState(route(), route('library')).previousRoute).toBeNull()
})
