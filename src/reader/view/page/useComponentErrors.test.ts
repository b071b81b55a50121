import { afterEach, expect, test } from 'vitest'
import { defineComponent } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import type { OpenError } from '@/reader/opening/OpenError'
import { InTextLocator } from '@/reader/text/LocatorModel'
import { useComponentErrors } from '@/reader/view/page/useComponentErrors'

let unmount = () => {}

async function openView() {
  const done: string[] = []
  const openErrors: OpenError[] = []
  const store = createStoreForTest({
    ManagePopupStore: {
      actions: {
        finishLoader: async () => undefined,
        openErrorToaster: async (_store, { text, toasterIcon = '' }) =>
          void done.push(`${text} ${toasterIcon}`),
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
        pause: async () => void done.push('pause'),
        hideScrubber: async () => undefined,
        showScrubberByLocator: async (_store, place) =>
          void done.push(`at ${place.InTextLocator.serialize()}`),
      },
      mutations: { setCurrentParaId: (_state, paraId) => void done.push(`paragraph ${paraId}`) },
    },
  })
  let errors!: ReturnType<typeof useComponentErrors>
  const view = defineComponent(() => {
    errors = useComponentErrors((error) => openErrors.push(error))
    return () => null
  })
  ;({ unmount } = await mountForTest(view, { store }))
  return { ...errors, done, openErrors }
}

afterEach(() => unmount())

test('a lost network stops the voice at what was heard last, and says so without a way to close it', async () => {
  const { handleError, done } = await openView()
  await handleError('audioPlayerNetworkError')
  const message = expect.stringContaining('ico-no-wifi')
  await expect.poll(() => done).toEqual(['pause', 'paragraph null', message, 'at 5.9'])
})

test('text that cannot be had is left to the page', async () => {
  const { handleError, displayRules, done, openErrors } = await openView()
  await handleError('bookScrollError', { type: 'emptyData' })
  expect(openErrors).toEqual([{ type: 'emptyData' }])
  expect([displayRules.readingArea, done]).toEqual([false, []])
})

test.each([
  ['emptyData', false],
  ['unsupportedType', true],
])('after the error "%s" of the header it is shown: %s', async (name, isShown) => {
  const { handleError, displayRules } = await openView()
  await handleError('metablockError', { error: { name } })
  expect(displayRules.metaBlock).toBe(isShown)
})
