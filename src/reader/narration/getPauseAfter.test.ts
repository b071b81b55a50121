import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createMeta } from '@/library/records/createMeta'
import { getPauseAfter } from '@/reader/narration/getPauseAfter'

interface Narration {
  hasPauseMap?: number
  trimmed_silence?: boolean
}

test.each<[title: string, narration: Narration, paraId: string, pause: number]>([
  ['from the pause map', { hasPauseMap: 1 }, 'para_2', 800],
  ['1 second without a pause map', {}, 'para_2', 1000],
  ['2.5 seconds before a chapter', {}, 'para_4', 2500],
  ['none for untrimmed files', { trimmed_silence: false }, 'para_2', 0],
])(
  'getPauseAfter returns the pause that the audio files do not contain (%s)',
  (_title, narration, paraId, pause) => {
    const { hasPauseMap = 0, ...meta } = narration
    const store = createStoreForTest({
      BookStore: { getters: { isChapter: () => (id: string) => id === 'para_5' } },
      PublicationStore: {
        getters: {
          hasPauseMap: () => hasPauseMap,
          getPauseMsByParaId: () => () => 800,
          getMeta: () => () => createMeta({ fileName: 'book', ...meta }),
        },
      },
    })
    const next = paraId === 'para_4' ? 'para_5' : 'para_3'
    expect(getPauseAfter(store, paraId, next)).toBe(pause)
  },
)
