import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createMeta } from '@/library/records/createMeta'
import { getPauseAfter } from '@/reader/narration/getPauseAfter'

interface Narration {
  hasPauseMap?: number
  trimmed_silence?: boolean
}

test.each<[name: string, narration: Narration, paraId: string, pause: number]>([
  ['its own pause', { hasPauseMap: 1 }, 'para_2', 800],
  ['one second', {}, 'para_2', 1000],
  ['more at a chapter', {}, 'para_4', 2500],
  ['none where the sounds have their silence', { trimmed_silence: false }, 'para_2', 0],
])('a paragraph is followed by %s', (_name, { hasPauseMap = 0, ...meta }, paraId, pause) => {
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
})
