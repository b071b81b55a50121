import { expect, test } from 'vitest'
import { isWebPage } from '@/assets/files/isWebPage'

test.each([
  ['a page', '\n<!DOCTYPE html><title>Sign in</title>', true],
  ['a page behind comments', '<!-- Hotel --> <!-- <p> -->\n<HTML lang="en">', true],
  ['a text', '<p>It began with a <html> page', false],
  ['a sound', '\0\0\0\x20ftypM4A ', false],
  ['many comments and no page', '<!---->'.repeat(70), false],
])('%s: %j', async (_, content, isPage) => {
  expect(await isWebPage(new Blob([content]))).toBe(isPage)
})
