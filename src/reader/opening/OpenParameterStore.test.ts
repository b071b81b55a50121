import { beforeEach, describe, expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { BookRecord } from '@/library/records/BookRecord'
import { CompilationRecord } from '@/library/records/CompilationRecord'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { BookStore } from '@/reader/publication/BookStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { TextHighlight } from '@/reader/publication/TextHighlight'
import { deserialize, RangeLocator } from '@/reader/text/LocatorModel'

const book = new BookRecord({ id: 'b1', name: 'Roses', slug: 'roses' })
const compilation = new CompilationRecord({ id: 'c1' })

let store: RootStore
let toasters: number
let readPercent: number
let readingArea: string

function createStore(): RootStore {
  return createStoreForTest({
    BookStore,
    OpenParameterStore,
    PublicationStore,
    ContextStore: {
      getters: {
        isDevice: () => false,
        isDeviceBrowser: () => false,
        getPreviewConfig: () => ({ slug: 'preview' }),
      },
    },
    LibraryStore: {
      getters: {
        getPublicationBySlugWithFallbackById: () => (identifier: string) =>
          [book, compilation].find(({ id, slug }) => id === identifier || slug === identifier) ?? null,
      },
    },
    ManagePopupStore: { actions: { openErrorToaster: async () => void toasters++ } },
    ProgressStore: {
      getters: { getCurrentProgressRanges: () => () => [{ range: '1.0--2.5' }, { range: '30.0--40.9' }] },
      actions: {
        loadPreviousReadingPosition: async () => {
          const lastArea = deserialize(readingArea)
          if (!(lastArea instanceof RangeLocator)) throw new Error('readingArea is not a range')
          return { openLocator: '38.0.1', requiredLocator: '39.0.1', readingArea: lastArea }
        },
        fetchProgressSummaryByPublicationId: async () => ({ readPercent }),
      },
    },
  })
}

const buildParameters = (raw: Parameters<typeof OpenParameterStore.actions.buildOpenParameters>[1]) =>
  store.dispatch('OpenParameterStore/buildOpenParameters', raw)

beforeEach(async () => {
  toasters = 0
  readPercent = 95
  readingArea = '38.0--41.3'
  await UnifiedSettingService.setSetting('OpenParameters', 'PublicationOpenParameters', null)
  store = createStore()
})

describe('a request without a paragraph', () => {
  test.each([
    [95, '38.0--41.3', 'para_1'],
    [95, '38.0--39.3', '38.0.1'],
    [94, '38.0--41.3', '38.0.1'],
  ])(
    'a book that is %i % read, with %s as the last visible text, opens at %s',
    async (percent, lastArea, paraId) => {
      readPercent = percent
      readingArea = lastArea
      expect(await buildParameters({ slug: 'roses' })).toMatchObject({
        paraId,
        requiredLocator: '39.0.1',
        publicationId: 'b1',
      })
    },
  )

  test('a compilation opens at its start if the request names no paragraph', async () => {
    expect(await buildParameters({ slug: 'c1' })).toMatchObject({
      slug: 'c1',
      paraId: '',
      publicationType: 'Compilation',
    })
  })
})

test('a paragraph in the request has priority over the reading position', async () => {
  expect(
    await buildParameters({ publicationId: 'b1', paragraphId: 'para_5', renderedParaNum: 0 }),
  ).toMatchObject({
    paraId: 'para_5',
    requiredLocator: '',
    renderedParaNum: 120,
  })
})

test('a book does not open if the user has left the page while its last position was loading', async () => {
  await buildParameters({ slug: 'c1' })
  expect(await buildParameters({ slug: 'roses', isStillWanted: () => false })).toBeUndefined()
  expect(store.getters['OpenParameterStore/getPublicationId']).toBe('c1')
})

test('an unknown publication is not opened, and a message is shown unless it is for a preview', async () => {
  await buildParameters({ slug: 'roses' })
  expect(await buildParameters({ slug: 'thorns' })).toBeUndefined()
  expect(await buildParameters({ slug: 'thorns', previewMode: true })).toBeUndefined()
  expect(toasters).toBe(1)
  expect(store.getters['OpenParameterStore/getPublicationId']).toBe('b1')
})

describe('the highlight', () => {
  const getHighlight = () => {
    const highlight = store.getters['OpenParameterStore/getTextHighlight']
    if (!(highlight instanceof TextHighlight)) throw new Error('not a TextHighlight')
    return highlight
  }

  test.each([
    [{ stems: ['cat'], selectionString: 'b.4~b.9' }, false],
    [{ selectionString: 'b.4~b.9' }, false],
    [{ selectionString: '5.4~5.9' }, false],
    [{ stems: ['cat'], selectionString: '5.0~5.0' }, true],
    [{ stems: [' '] }, true],
    [{ quotes: ['big dog'] }, false],
    [null, true],
  ])('whether the highlight of %j is empty: %s', async (highlight, isEmpty) => {
    await buildParameters({ slug: 'roses', highlight })
    expect(getHighlight().isEmpty).toBe(isEmpty)
  })

  test('the highlight is kept when a publication is opened again, until it is cleared', async () => {
    await buildParameters({ slug: 'roses', highlight: { stems: ['cat'] } })
    await buildParameters({ slug: 'roses' })
    expect(getHighlight().stems).toEqual(['cat'])
    await store.dispatch('OpenParameterStore/clearHighlight')
    expect(getHighlight()).toMatchObject({ isEmpty: true, stems: [] })
  })

  test('the paragraph of a highlight is found by its block id in the page, or else in the content index', async () => {
    const entry = { id: 'para_150', index: 0, start: 0, offset: 1, paraNum: 150, words: 1, blockId: 'b' }
    store.commit('BookStore/setPublicationContentIndexById', {
      publicationId: 'b1',
      contentIndex: { para_150: entry },
    })
    await buildParameters({ slug: 'roses', highlight: { selectionString: 'b.4~b.9' } })
    const page = document.createElement('div')
    expect(getHighlight().getRangeLocator(page, store).serialize()).toBe('150.4.9')
    page.innerHTML = '<p id="para_7" data-yrnid="b"></p>'
    expect(getHighlight().getRangeLocator(page, store).serialize()).toBe('7.4.9')
    await buildParameters({ slug: 'roses', highlight: { selectionString: 'x.4~x.9' } })
    expect(() => getHighlight().getStartLocator(page, store)).toThrow('Paragraph with blockId x not found')
  })
})

test('a restart restores the open publication, its position and its highlight, but not `isOpenFromLink`', async () => {
  await buildParameters({
    slug: 'roses',
    paragraphId: '5.3',
    isOpenFromLink: true,
    highlight: { selectionString: '5.3~5.9' },
  })
  const stored = JSON.parse(JSON.stringify(store.getters['OpenParameterStore/getPublicationOpenParameters']))
  await UnifiedSettingService.setSetting('OpenParameters', 'PublicationOpenParameters', stored)
  store = createStore()
  expect(store.getters['OpenParameterStore/getPublicationOpenParameters']).toMatchObject({
    publicationId: 'b1',
    paraId: '5.3',
    isOpenFromLink: false,
    highlight: { isEmpty: false, selection: { start: '5.3', end: '5.9' } },
  })
  await store.dispatch('OpenParameterStore/clearHighlight')
  expect(store.getters['OpenParameterStore/getTextHighlight']).toMatchObject({ isEmpty: false })
})

test.each([null, 'x', ['b1'], 7])('damaged stored parameters are ignored: %j', async (stored) => {
  await UnifiedSettingService.setSetting('OpenParameters', 'PublicationOpenParameters', stored)
  expect(createStore().getters['OpenParameterStore/getPublicationOpenParameters']).toMatchObject({
    publicationId: '',
    highlight: null,
    renderedParaNum: 120,
  })
})

test('isSamePublication returns whether the route leads to the open publication, and always false in a preview', async () => {
  await buildParameters({ slug: 'roses', paragraphId: 'para_1' })
  const isSame = (slug: string) => store.getters['OpenParameterStore/isSamePublication']({ params: { slug } })
  expect(['roses', 'b1', 'thorns', ''].map(isSame)).toEqual([true, true, false, false])
  await buildParameters({ slug: 'roses', paragraphId: 'para_1', previewMode: true })
  expect(isSame('roses')).toBe(false)
})
