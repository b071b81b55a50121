import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import MediaDetector from './MediaDetector.vue'

interface Media {
  common: Record<string, boolean>
  library: Record<string, boolean>
  isKeyboardMayBeOpen?: boolean
}

const getActiveClasses = ({ common, library }: Media) =>
  Object.entries({ ...common, ...library })
    .filter(([, isActive]) => isActive)
    .map(([name]) => name)

test('the width of the window determines the screen classes, and if only its height shrinks, a keyboard may be open', async () => {
  const mediaRecords: Media[] = []
  const store = createStoreForTest({
    MediaDetectorStore: {
      mutations: { setMedia: (_state, record) => void mediaRecords.push(record as Media) },
    },
  })
  await page.viewport(1281, 700)
  await mountForTest(MediaDetector, { store })
  await expect.poll(() => mediaRecords.map(getActiveClasses)).toEqual([['wide']])

  const widths: [number, string[]][] = [
    [1280, ['normal']],
    [991, ['normal']],
    [990, ['normal', 'libraryColumnFour']],
    [701, ['normal', 'libraryColumnFour']],
    [700, ['narrow']],
    [551, ['narrow']],
    [550, ['narrow', 'libraryColumnTwo']],
  ]
  for (const [width, expected] of widths) {
    await page.viewport(width, 700)
    await expect.poll(() => getActiveClasses(mediaRecords.at(-1)!)).toEqual(expected)
    expect(mediaRecords.at(-1)!.isKeyboardMayBeOpen).toBe(false)
  }

  await page.viewport(550, 400)
  await expect.poll(() => mediaRecords.at(-1)!.isKeyboardMayBeOpen).toBe(true)
  // A rotation changes the height, too.
  window.dispatchEvent(new Event('orientationchange'))
  await page.viewport(550, 700)
  await expect.poll(() => mediaRecords.at(-1)!.isKeyboardMayBeOpen).toBe(false)
})
