import { userEvent } from 'vitest/browser'
import { beforeEach, expect, test } from 'vitest'
import type { RootStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import NotesTab from '@/materials/list/NotesTab.vue'
import { groupByRequest } from '@/materials/list/useNoteTexts'
import { AnnotationMaterial, type AnnotationSource } from '@/materials/records/AnnotationMaterial'
import { toPlainText } from '@/materials/records/toPlainText'
import { openBookForTest } from '@/reader/narration/openBookForTest'

let store: RootStore
let bookId: string
let markup: string[]

const find = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)]
const countRows = () => find('.notes-wrapper > .chip-item, .notes-wrapper > .chapter-block').length
const getHeaders = () => find('.chapter-block').map(({ textContent }) => textContent)
const search = (text: string) => userEvent.fill(find('.annotations-search-input input')[0]!, text)

function setNotes(notes: AnnotationSource[]): void {
  const blocks = Map.groupBy(notes, ({ start }) => `para_${String(start).split('.')[0]}`)
  for (const [blockId, list] of blocks) {
    const blockAnnotations = list.map((note) => new AnnotationMaterial({ ...note, blockId }))
    store.commit('AnnotationsStore/setAnnotations', { blockId, blockAnnotations, bookId })
  }
}

async function mountTab(): Promise<void> {
  const { element } = await mountForTest(NotesTab, { store })
  element.style.height = '500px'
}

beforeEach(async () => {
  ;({ store, bookId, markup } = await openBookForTest())
  await store.dispatch('MaterialsStore/changeMaterialsLoaded', true)
})

test('more notes are added when the user scrolls to the end of the list', async () => {
  setNotes(
    Array.from({ length: 100 }, (_, index) => ({ id: `n${index}`, start: '2.0', end: '2.4', note: 'x' })),
  )
  await mountTab()
  expect(countRows()).toBe(41)
  const [list] = find('.notes-wrapper')
  list?.scrollTo({ top: list.scrollHeight })
  await expect.poll(countRows).toBe(81)
})

test('the list expands one chapter at a time, but the filter finds notes of all chapters, even by a quote that is not loaded yet', async () => {
  // Loads the list of paragraphs again, without their text.
  await store.dispatch('PublicationStore/initPublicationContent', { publicationId: bookId })
  const [first, second] = store.getters['PublicationStore/getMeta'](bookId)?.toc ?? []
  const [one, two = 0] = [first, second].map((entry) => Number(entry?.id.slice(5)) + 1)
  const quote = toPlainText(markup[two - 1] ?? '').slice(0, 3)
  setNotes([
    {
      id: 'a',
      start: `${one}.0`,
      end: `${one}.3`,
      note: '<p>an <strong>old</strong> house</p><p>by day</p>',
    },
    { id: 'b', start: `${two}.0`, end: `${two}.3`, note: '“Don’t drink strong tea”', noteHashtags: [] },
  ])
  await mountTab()
  const headers = [`${first?.text}(1)`, `${second?.text}(1)`]
  expect([getHeaders(), countRows()]).toEqual([headers, 2])
  find('.chapter-block button')[0]?.click()
  await expect.poll(() => find('.chip-a, .chip-b').length).toBe(1)
  find('.chapter-block button')[1]?.click()
  await expect.poll(() => find('.chip-b').length).toBe(1)
  expect(find('.chip-a')).toEqual([])

  for (const [text, matchingChip] of [
    ['OLD house by', '.chip-a'],
    ['"don\'t drink', '.chip-b'],
    [quote, '.chip-b'],
  ] as const) {
    await search(text)
    await expect.poll(() => [countRows(), find(matchingChip).length]).toEqual([1, 1])
  }
  await search('nothing like it')
  await expect.poll(() => find('.no-data__header')[0]?.textContent).toBe('No notes found')
  await search('')
  await expect.poll(() => [getHeaders(), countRows()]).toEqual([headers, 2])
})

test('the paragraphs of notes that are close to each other are loaded with one request', () => {
  const notes = [5, 900, 7, 204, 205].map((index) => ({
    index,
    annotation: new AnnotationMaterial({ start: '1.0', end: '1.4' }),
  }))
  expect(groupByRequest(notes).map((group) => group.map(({ index }) => index))).toEqual([
    [5, 7, 204],
    [205],
    [900],
  ])
})
