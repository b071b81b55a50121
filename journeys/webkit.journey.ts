import { expect, test } from 'vitest'
import { hasWebKit } from '../browser.mjs'
import { openWebKitPage } from './support/openWebKitPage'
import { useApplication } from './support/useApplication'

const application = useApplication()
/** Within another app: in Safari itself this window would count as a private one, and keep nothing. */
const iphone =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148'
/** In ms: a busy machine is slow, not broken. */
const patience = { timeout: 120_000 }

test.skipIf(!hasWebKit())('one press on an iPhone is enough to hear a book beyond a heading', async () => {
  const page = await openWebKitPage(iphone)
  await page.goto(`${application.url}#/the-town-that-walked-uphill/`)
  // Sounds that load right after the press may speak anyway.
  const countReady = () =>
    page.evaluate(() => document.querySelectorAll('audio[data-can-play="true"]').length)
  await expect.poll(countReady, patience).toBe(3)
  await page.clickButton('Play book')
  const getSpoken = () =>
    page.evaluate(() => {
      const voice = [...document.querySelectorAll('audio')].find(({ paused }) => !paused)
      return document.getElementById(voice?.dataset.paraId ?? '')?.textContent ?? ''
    })
  await expect.poll(getSpoken, patience).toContain('The trouble was the river Senn.')
})
