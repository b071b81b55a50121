import { afterEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { keepPositionOnRotate } from '@/reader/opening/keepPositionOnRotate'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { deserialize, RangeLocator } from '@/reader/text/LocatorModel'
import { findFirstLineTop } from '@/reader/text/findFirstLineTop'

/** Shows a paragraph while no audio plays. Before the rotation, its first line was `top` px below the window's top. */
function openPage(paragraph: string, { top }: { top?: number } = {}) {
  document.documentElement.classList.add('publication-scroll')
  document.body.innerHTML = paragraph
  const isScrolling: boolean[] = []
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        isDevice: () => false,
        isDeviceBrowser: () => false,
        getIsMetaBlockInViewport: () => false,
      },
      mutations: { setIsScrolling: (_state, value) => isScrolling.push(value) },
    },
    PlaybackStore: { getters: { getCurrentLocator: () => null } },
    ProgressStore: {
      getters: {
        getReturnReadingArea: () => new RangeLocator(deserialize('1.0'), deserialize('1.3')),
        getReturnTop: () => top,
      },
    },
    PublicationStore,
  })
  return { store, isScrolling }
}

afterEach(() => {
  document.body.innerHTML = ''
  document.documentElement.classList.remove('publication-scroll')
})

test('after a rotation, isScrolling and isRotateScroll are reset, even if the text has not moved', async () => {
  const text = '<p id="para_1" style="position: absolute; top: 64px; margin: 0">One</p>'
  const { store, isScrolling } = openPage(text)
  vi.useFakeTimers()
  const finished = keepPositionOnRotate(store)
  // Until the rotation is finished, the reading area must not count as one that the user has chosen.
  expect(store.getters['PublicationStore/isRotateScroll']).toBe(true)
  await vi.runAllTimersAsync()
  await finished
  vi.useRealTimers()
  expect(isScrolling).toEqual([true, false])
  expect(store.getters['PublicationStore/isRotateScroll']).toBe(false)
})

test('after a rotation, a line that was partly hidden by the toolbar is at the same position again', async () => {
  const text = '<p id="para_1" style="height: 3000px; margin: 0; line-height: 40px">One</p>'
  const { store } = openPage(text, { top: -25 })
  scrollTo(0, 400)
  await keepPositionOnRotate(store)
  expect(findFirstLineTop('1.0.1', document)).toBe(-25)
})

test('after a rotation, an image at the top of the window is not scrolled', async () => {
  const { store } = openPage(
    '<p id="para_1" style="height: 3000px; margin: 0"><img alt="" width="100" height="3000" /></p>',
  )
  scrollTo(0, 400)
  await keepPositionOnRotate(store)
  expect(scrollY).toBe(400)
})

test('after a rotation with paused audio, the book header is still visible', async () => {
  const isScrolling: boolean[] = []
  const store = createStoreForTest({
    ContextStore: {
      getters: { getIsMetaBlockInViewport: () => true },
      mutations: { setIsScrolling: (_state, value) => isScrolling.push(value) },
    },
    PlaybackStore: { getters: { getCurrentLocator: () => '1.0.3', isAudioPlaying: () => false } },
    ProgressStore: { getters: { getReturnReadingArea: () => null, isInsideReadingArea: () => () => true } },
  })
  await keepPositionOnRotate(store)
  expect(isScrolling).toEqual([])
})
