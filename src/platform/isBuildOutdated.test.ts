import { expect, test, vi } from 'vitest'
import { isBuildOutdated } from '@/platform/isBuildOutdated'

const createPage = (script: string): string => `<script type="module" src="./assets/${script}"></script>`
const openPage = new DOMParser().parseFromString(createPage('index-old.js'), 'text/html')

test.each([
  [false, 'the page on the server has the same script', async () => new Response(createPage('index-old.js'))],
  [true, 'the page on the server has another script', async () => new Response(createPage('index-new.js'))],
  [false, 'the server responds with an error', async () => new Response('', { status: 503 })],
  [false, 'the request fails', () => Promise.reject(new TypeError('Failed to fetch'))],
])('isBuildOutdated returns %s if %s', async (isOutdated, _title, respond) => {
  vi.spyOn(window, 'fetch').mockImplementation(respond)
  expect(await isBuildOutdated(openPage)).toBe(isOutdated)
})
