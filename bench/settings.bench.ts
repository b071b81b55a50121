/*
 * Clicks random reading settings in three pages of one user and checks that the pages end up with
 * the values that were chosen last. `openBook` gives each page a list in its window, which a store
 * subscription fills as the clicks cause actions. `clickRandomly` merges these lists by time into
 * a map of wanted values, and `countWrongSettings` polls the stores until they match it or the
 * time is up. The lists must be read before a page reloads, since the reload discards them.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { getStore } from '../journeys/support/getStore'
import { signInAs } from '../journeys/support/signInAs'
import { useApplication } from '../journeys/support/useApplication'
import { createRandom } from '../sample/library/createRandom'
import { checkLimits } from './support/checkLimits'

/** A setting that the user has changed. */
interface Choice {
  key: string
  value: unknown
  /**
   * From `Date.now()` in the page. It puts the choices of several devices into one order.
   */
  time: number
}

const CLICKS = Number(process.env.SETTINGS_CLICKS ?? 100)
/** In ms. */
const MAX_PAUSE = 300
const SYNC_TIMEOUT = 30_000
const seed = Number(process.env.SETTINGS_SEED ?? Math.floor(Math.random() * 2 ** 31))
/**
 * `getShownSettings` returns its values in this order, and `countWrongSettings` matches them by
 * index.
 */
const keys = ['dictionaryAutoOpen', 'dictionaryMode', 'wikiMode', 'scrollingMode', 'highlightMode'] as const

const application = useApplication()

/** Opens the book on a new, slow device of the same user. `openBook` records which settings the user changes. */
async function openDevice(): Promise<Page> {
  const page = await application.newPage()
  await signInAs(page, application.url, { id: 'settings', name: 'Ann' })
  await openBook(page)
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return page
}

async function openBook(page: Page): Promise<void> {
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('#para_2').waitFor()
  const storeHandle = await getStore(page)
  await storeHandle.evaluate(async (store) => {
    const choices: Choice[] = []
    Object.assign(window, { choices })
    store.subscribeAction({
      before({ type, payload }) {
        const { setting, skipSync } = (payload ?? {}) as { setting?: unknown; skipSync?: boolean }
        // For example, `ReadingSettingsStore/setWikiMode` gives `WikiMode`, which is recorded as
        // `wikiMode`. Other actions leave `name` empty and are skipped.
        const [, name = ''] = /^ReadingSettingsStore\/set(\w+)$/.exec(type) ?? []
        if (setting === undefined || skipSync || !name) return
        choices.push({ key: name.charAt(0).toLowerCase() + name.slice(1), value: setting, time: Date.now() })
      },
    })
    await store.dispatch('ManagePopupStore/openPopup', {
      name: 'ReadingSettingsBottomPopup',
      popupContext: {},
    })
  })
  // The clicks go through the DOM, so the controls only have to exist, not to be visible.
  await page.locator('.read-mode-settings-wrapper [type=radio]').first().waitFor({ state: 'attached' })
}

const clickRandomSetting = (page: Page, randomNumber: number): Promise<void> =>
  page.evaluate((fraction) => {
    const controls = document.querySelectorAll<HTMLElement>(
      '.read-mode-settings-wrapper :is([type=radio], .dictionaries-list-block [type=checkbox])',
    )
    // With 10 controls, a fraction of 0.37 clicks the one at index 3. If there are no controls,
    // nothing is clicked.
    controls[Math.floor(fraction * controls.length)]?.click()
  }, randomNumber)

async function getShownSettings(page: Page): Promise<unknown[]> {
  const store = await getStore(page)
  return store.evaluate(({ getters }, names) => {
    const view = getters['ReadingSettingsStore/getReadingSettingsView']
    return names.map((name) => view[name])
  }, keys)
}

/** Waits until all devices show the last chosen settings. Returns how many settings are still wrong after 30 s. */
async function countWrongSettings(devices: Page[], wanted: Map<string, unknown>): Promise<number> {
  const end = Date.now() + SYNC_TIMEOUT
  for (;;) {
    const shown = await Promise.all(devices.map(getShownSettings))
    // Settings that are not in `wanted` were not changed and are ignored. The count is per device:
    // one setting that is wrong on two devices counts as 2.
    const wrong = shown.flatMap((values) =>
      keys.filter((key, index) => wanted.has(key) && values[index] !== wanted.get(key)),
    )
    if (!wrong.length || Date.now() > end) return wrong.length
    await wait(500)
  }
}

async function clickRandomly(devices: Page[], random: () => number): Promise<Map<string, unknown>> {
  for (let count = 0; count < CLICKS; count += 1) {
    const device = devices[Math.floor(random() * devices.length)]
    if (device) await clickRandomSetting(device, random())
    await wait(random() * MAX_PAUSE)
  }
  const choices = await Promise.all(
    devices.map((page) => page.evaluate(() => (window as unknown as { choices: Choice[] }).choices)),
  )
  const inOrder = choices.flat().sort((one, other) => one.time - other.time)
  // A later choice replaces an earlier one with the same key: if one device chooses A at 100 and
  // another chooses B at 250, B is wanted.
  return new Map(inOrder.map(({ key, value }) => [key, value]))
}

test('settings that are changed quickly are the same on all devices in the end', async () => {
  console.log(`Seed ${seed} (repeat with SETTINGS_SEED=${seed})`)
  const devices = [await openDevice(), await openDevice(), await openDevice()]
  const random = createRandom(seed)
  const choicesOnOne = await clickRandomly(devices.slice(0, 1), random)
  const wrongOfOne = await countWrongSettings(devices, choicesOnOne)
  // The list of the first device still holds its choices from the first round, so these settings
  // are checked again even if nobody touches them now.
  const choicesOnAll = await clickRandomly(devices, random)
  const wrongOfAll = await countWrongSettings(devices, choicesOnAll)
  await Promise.all(
    devices.map(async (page) => {
      await page.reload()
      await openBook(page)
    }),
  )
  checkLimits([
    [`Wrong settings after ${CLICKS} clicks on one device`, wrongOfOne, 0],
    [`Wrong settings after ${CLICKS} clicks on three devices`, wrongOfAll, 0],
    ['Wrong settings after reloading the page', await countWrongSettings(devices, choicesOnAll), 0],
  ])
})
