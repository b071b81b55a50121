import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { openStore } from '../journeys/support/openStore'
import { signInAs } from '../journeys/support/signInAs'
import { useApplication } from '../journeys/support/useApplication'
import { createRandom } from '../sample/library/createRandom'
import { report } from './support/report'

interface Choice {
  key: string
  value: unknown
  at: number
}

const PRESSES = Number(process.env.SETTINGS_PRESSES ?? 100)
/** In ms. */
const LONGEST_PAUSE = 300
const LIMIT = 30_000
const seed = Number(process.env.SETTINGS_SEED ?? Math.floor(Math.random() * 2 ** 31))
const keys = ['dictionaryAutoOpen', 'dictionaryMode', 'wikiMode', 'scrollingMode', 'highlightMode'] as const

const application = useApplication()

/** Notes what the reader himself chooses here, and when. */
async function openDevice(): Promise<Page> {
  const page = await application.newPage()
  await signInAs(page, application.address, { id: 'presser', name: 'Ann' })
  await openBook(page)
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return page
}

async function openBook(page: Page): Promise<void> {
  await page.goto(`${application.address}#/the-tall-chair/`)
  await page.locator('#para_2').waitFor()
  const store = await openStore(page)
  await store.evaluate(async (running) => {
    const choices: Choice[] = []
    Object.assign(window, { choices })
    running.subscribeAction({
      before({ type, payload }) {
        const { setting, skipSync } = (payload ?? {}) as { setting?: unknown; skipSync?: boolean }
        const [, name = ''] = /^ReadingSettingsStore\/set(\w+)$/.exec(type) ?? []
        if (setting === undefined || skipSync || !name) return
        choices.push({ key: name.charAt(0).toLowerCase() + name.slice(1), value: setting, at: Date.now() })
      },
    })
    await running.dispatch('ManagePopupStore/openPopup', {
      name: 'ReadingSettingsBottomPopup',
      popupContext: {},
    })
  })
  await page.locator('.read-mode-settings-wrapper [type=radio]').first().waitFor({ state: 'attached' })
}

const press = (page: Page, chance: number): Promise<void> =>
  page.evaluate((at) => {
    const controls = document.querySelectorAll<HTMLElement>(
      '.read-mode-settings-wrapper :is([type=radio], .dictionaries-list-block [type=checkbox])',
    )
    controls[Math.floor(at * controls.length)]?.click()
  }, chance)

async function readShown(page: Page): Promise<unknown[]> {
  const store = await openStore(page)
  return store.evaluate(({ getters }, names) => {
    const view = getters['ReadingSettingsStore/getReadingSettingsView']
    return names.map((name) => view[name])
  }, keys)
}

/** How many settings of the three devices are not as they were chosen last, once they have had the time. */
async function countWrong(devices: Page[], wanted: Map<string, unknown>): Promise<number> {
  const end = Date.now() + LIMIT
  for (;;) {
    const shown = await Promise.all(devices.map(readShown))
    const wrong = shown.flatMap((values) =>
      keys.filter((key, at) => wanted.has(key) && values[at] !== wanted.get(key)),
    )
    if (!wrong.length || Date.now() > end) return wrong.length
    await wait(500)
  }
}

async function pressAll(devices: Page[], random: () => number): Promise<Map<string, unknown>> {
  for (let count = 0; count < PRESSES; count += 1) {
    const device = devices[Math.floor(random() * devices.length)]
    if (device) await press(device, random())
    await wait(random() * LONGEST_PAUSE)
  }
  const choices = await Promise.all(
    devices.map((page) => page.evaluate(() => (window as unknown as { choices: Choice[] }).choices)),
  )
  const inOrder = choices.flat().sort((one, other) => one.at - other.at)
  return new Map(inOrder.map(({ key, value }) => [key, value]))
}

test('quick choices stand on all devices', async () => {
  console.log(`Seed ${seed} (again with SETTINGS_SEED=${seed})`)
  const devices = [await openDevice(), await openDevice(), await openDevice()]
  const random = createRandom(seed)
  const onOne = await pressAll(devices.slice(0, 1), random)
  const wrongOfOne = await countWrong(devices, onOne)
  const onAll = await pressAll(devices, random)
  const wrongOfAll = await countWrong(devices, onAll)
  await Promise.all(devices.map(async (page) => (await page.reload(), openBook(page))))
  report([
    [`Settings wrong after ${PRESSES} presses on one device`, wrongOfOne, 0],
    [`Settings wrong after ${PRESSES} presses on three devices`, wrongOfAll, 0],
    ['Settings wrong after a reload', await countWrong(devices, onAll), 0],
  ])
})
