import { expect, test, vi } from 'vitest'
import { isBuildOutdated } from '@/platform/isBuildOutdated'

const toPage = (script: string): string => `<script type="module" src="./assets/${script}"></script>`
const opened = new DOMParser().parseFromString(toPage('index-old.js'), 'text/html')

test.each([
  ['the same host page', async () => new Response(toPage('index-old.js')), false],
  ['one with another script', async () => new Response(toPage('index-new.js')), true],
  ['a failure of its own', async () => new Response('', { status: 503 }), false],
  ['nothing', () => Promise.reject(new TypeError('Failed to fetch')), false],
])('a server that answers with %s', async (_answer, answer, isReplaced) => {
  vi.spyOn(window, 'fetch').mockImplementation(answer)
  expect(await isBuildOutdated(opened)).toBe(isReplaced)
})
