import { expect, test } from 'vitest'
import { hasWebKit } from '../browser.mjs'
import { openWebKitPage } from './support/openWebKitPage'
import { useApplication } from './support/useApplication'

const application = useApplication()
/**
 * A browser inside another app on an iPhone. With the user agent of Safari, the application would treat this window as
 * a private one, and would store nothing.
 */
const iphoneUserAgent =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148'
/** Long, because a busy machine loads pages slowly. */
const pollOptions = { timeout: 120_000 }

test.skipIf(!hasWebKit())('on an iPhone, a book plays beyond its heading after a single click', async () => {
  const page = await openWebKitPage(iphoneUserAgent)
  await page.goto(`${application.url}#/the-town-that-walked-uphill/`)
  // WebKit plays any audio that loads soon after a click, which would hide a fault. So the test clicks only after all
  // audio has loaded.
  const countLoadedAudio = () =>
    page.evaluate(() => document.querySelectorAll('audio[data-can-play="true"]').length)
  await expect.poll(countLoadedAudio, pollOptions).toBe(3)
  await page.clickButton('Play book')
  const getSpokenText = () =>
    page.evaluate(() => {
      const playingAudio = [...document.querySelectorAll('audio')].find(({ paused }) => !paused)
      return document.getElementById(playingAudio?.dataset.paraId ?? '')?.textContent ?? ''
    })
  await expect.poll(getSpokenText, pollOptions).toContain('The trouble was the river Senn.')
})
