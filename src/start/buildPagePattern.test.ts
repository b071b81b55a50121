import { expect, test } from 'vitest'
import { buildPagePattern } from '@/start/buildPagePattern'
import { pages } from '@/start/routes'
import routesSource from '@/start/routes.ts?raw'

/** Returns the first part of a URL that leads to the page, with "example" as the value of a parameter. */
const getFirstPart = ({ path }: { path: string }): string =>
  (path.split('/')[1] ?? '').replace(/:.*/, 'example')

test('the pattern matches the URLs of all pages except those of publications', () => {
  const pattern = new RegExp(`^(${buildPagePattern(routesSource)})$`)
  const publicationPage = '/:slug?/'
  const otherPages = pages.filter(({ path }) => path !== publicationPage)
  expect(otherPages.map(getFirstPart).filter((part) => !pattern.test(part))).toEqual([])
  expect(pattern.test(getFirstPart({ path: publicationPage }))).toBe(false)
})
