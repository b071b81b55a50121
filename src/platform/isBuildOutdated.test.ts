import { expect, test, vi } from 'vitest'
import { isBuildOutdated } from '@/platform/isBuildOutdated'

const createPage = (script: string): string => `<script type="module" src="./assets/${script}"></script>`
const openPage = new DOMParser().parseFromString(createPage('index-old.js'), 'text/html')

test.each([
  ['the page has the same script', async () => new Response(createPage('index-old.js')), false],
  ['the page has another script', async () => new Response(createPage('index-new.js')), true],
  ['the server responds with an error', async () => new Response('', { status: 503 }), false],
  ['the request fails', () => Promise.reject(new TypeError('Failed to fetch')), false],
])('if %s, isBuildOutdated returns the right result', async (_title, respond, isOutdated) => {
  vi.spyOn(window, 'fetch').mockImplementation(respond)
  expect(await isBuildOutdated(openPage)).toBe(isOutdated)
})
