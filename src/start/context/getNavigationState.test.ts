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

const allFields = [
  'previousRoute',
  'previousNotBookRoute',
  'previousNotAuthorRoute',
  'previousNotGenreRoute',
  'previousNotBookAndNotCollectionRoute',
]

test.each([
  ['library', {}, allFields],
  ['slug', {}, ['previousRoute', 'previousNotAuthorRoute', 'previousNotGenreRoute']],
  ['author-authorSlug-faq', {}, ['previousRoute', 'previousNotBookRoute']],
  ['genre-genreSlug', {}, allFields.filter((field) => field !== 'previousNotGenreRoute')],
  ['collection-id', {}, allFields.filter((field) => field !== 'previousNotBookAndNotCollectionRoute')],
  [
    'about',
    { staticRedirectFromAbout: 'true' },
    allFields.filter((field) => field !== 'previousNotBookRoute'),
  ],
])(
  'navigating from "%s" to a route with the parameters %j stores the previous route in the fields %j',
  (name, params, fields) => {
    const { nextRoute, ...backRoutes } = getNavigationState(route(name), route('search', params))
    expect(nextRoute).toBe('search')
    expect(backRoutes).toEqual(
      Object.fromEntries(fields.map((field) => [field, { name, query: {}, params: {} }])),
    )
  },
)

test('after leaving a route without a name, there is no previous route', () => {
  expect(getNavigationState(route(), route('library')).previousRoute).toBeNull()
})
