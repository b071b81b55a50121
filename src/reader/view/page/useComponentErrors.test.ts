import { afterEach, expect, test } from 'vitest'
import { defineComponent } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import type { OpenError } from '@/reader/opening/OpenError'
import { InTextLocator } from '@/reader/text/LocatorModel'
import { useComponentErrors } from '@/reader/view/page/useComponentErrors'

let unmount = () => {}

async function mountErrorHandler() {
  const steps: string[] = []
  const openErrors: OpenError[] = []
  const store = createStoreForTest({
    ManagePopupStore: {
      actions: {
        finishLoader: async () => undefined,
        openErrorToaster: async (_store, { text, toasterIcon = '' }) =>
          void steps.push(`${text} ${toasterIcon}`),
      },
    },
    OpenParameterStore: {
      getters: { getPublicationId: () => 'book', getPublicationType: () => 'Book' },
    },
    ProgressStore: {
      getters: { getCurrentAudioPosition: () => () => new InTextLocator('para_5', 12) },
    },
    PublicationStore: {
      getters: {
        getParagraphAlignment: () => () => [[[0, 100]], ['5.9.12']],
        findEndLocatorIndexInAlignment: () => () => 0,
      },
    },
    PlaybackStore: {
      getters: { isAudioPlaying: () => false },
      actions: {
        preloadAlignment: async () => undefined,
        pause: async () => void steps.push('pause'),
        hideScrubber: async () => undefined,
        showScrubberByLocator: async (_store, position) =>
          void steps.push(`scrubber at ${position.InTextLocator.serialize()}`),
      },
      mutations: { setCurrentParaId: (_state, paraId) => void steps.push(`paragraph ${paraId}`) },
    },
  })
  let errors!: ReturnType<typeof useComponentErrors>
  const view = defineComponent(() => {
    errors = useComponentErrors((error) => openErrors.push(error))
    return () => null
  })
  ;({ unmount } = await mountForTest(view, { store }))
  return { ...errors, steps, openErrors }
}

afterEach(() => unmount())

test('a network error of the player pauses the narration at the last spoken word and shows a message', async () => {
  const { handleError, steps } = await mountErrorHandler()
  await handleError('audioPlayerNetworkError')
  const message = expect.stringContaining('ico-no-wifi')
  await expect.poll(() => steps).toEqual(['pause', 'paragraph null', message, 'scrubber at 5.9'])
})

test('if text cannot be loaded, the page receives the error, and the position in later text is still saved', async () => {
  const { handleError, displayRules, steps, openErrors } = await mountErrorHandler()
  await handleError('bookScrollError', { type: 'emptyData' })
  expect(openErrors).toEqual([{ type: 'emptyData' }])
  expect([displayRules.readingArea, steps]).toEqual([true, []])
})

test.each([
  ['emptyData', false],
  ['unsupportedType', true],
])('after the error "%s" in the book header, the header is still visible: %s', async (name, isVisible) => {
  const { handleError, displayRules } = await mountErrorHandler()
  await handleError('metablockError', { error: { name } })
  expect(displayRules.metaBlock).toBe(isVisible)
})
