import { beforeEach, expect, test } from 'vitest'
import type { RootStore } from '@/core/readerStore'
import { restoreScrubber } from '@/reader/following/restoreScrubber'
import { openBookForTest } from '@/reader/narration/openBookForTest'
import { deserialize, InTextRangeLocator, RangeLocator } from '@/reader/text/LocatorModel'

let store: RootStore
let lastSpokenWord: string | undefined

/** Opens a book whose narration has stopped at the second word of a visible paragraph. */
beforeEach(async () => {
  const book = await openBookForTest()
  store = book.store
  const { bookId: publicationId } = book
  await store.dispatch('PublicationStore/initPublicationAudio', { publicationId })
  store.commit('PlaybackStore/setCurrentBookId', publicationId)
  await store.dispatch('PlaybackStore/preloadAlignment', { paraId: 'para_2', bookId: publicationId })
  lastSpokenWord = store.getters['PublicationStore/getParagraphAlignment'](publicationId, 'para_2')?.[1][1]
  const { endLocator } = deserialize(lastSpokenWord ?? '') as InTextRangeLocator
  const type = store.getters['OpenParameterStore/getPublicationType']
  const currentLocator = endLocator.serialize()
  store.commit('ProgressStore/setAudioCurrentLocator', { bookId: publicationId, type, currentLocator })
  const readingArea = deserialize('1.0--4.0') as RangeLocator
  await store.dispatch('ProgressStore/updateReadingArea', { readingArea, publicationId, type })
})

test('the scrubber returns to the word that was spoken last', async () => {
  await restoreScrubber(store)
  expect(store.getters['PlaybackStore/getCurrentLocator']).toBe(lastSpokenWord)
})

test.each([
  ['clicks play', () => store.dispatch('PlaybackStore/continue')],
  ['opens another book', () => store.commit('OpenParameterStore/changePublicationId', 'next book')],
])(
  'the scrubber stays where it is when the user %s while the word times are loading',
  async (_title, act) => {
    store.commit('PlaybackStore/setCurrentParaId', 'para_3')
    const restoring = restoreScrubber(store)
    await act()
    await restoring
    expect(store.getters['PlaybackStore/getCurrentParaId']).toBe('para_3')
  },
)
