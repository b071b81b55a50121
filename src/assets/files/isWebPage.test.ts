import { expect, test } from 'vitest'
import { isWebPage } from '@/assets/files/isWebPage'

test.each([
  ['true for a web page', '\n<!DOCTYPE html><title>Sign in</title>', true],
  ['true for a web page after comments', '<!-- Hotel --> <!-- <p> -->\n<HTML lang="en">', true],
  ['false for the text of a book', '<p>It began with a <html> page', false],
  ['false for an audio file', '\0\0\0\x20ftypM4A ', false],
  ['false for many comments without a web page', '<!---->'.repeat(70), false],
])('isWebPage returns %s: %j', async (_title, content, isPage) => {
  expect(await isWebPage(new Blob([content]))).toBe(isPage)
})
