import { userEvent } from 'vitest/browser'
import { beforeEach, expect, test } from 'vitest'
import type { RootStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import NotesTab from '@/materials/list/NotesTab.vue'
import { groupByRequest } from '@/materials/list/useNoteTexts'
import { AnnotationMaterial, type AnnotationSource } from '@/materials/records/AnnotationMaterial'
import { openBookForTest } from '@/reader/narration/openBookForTest'

let store: RootStore
let bookId: string

const find = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)]
const count = () => find('.notes-wrapper > .chip-item, .notes-wrapper > .chapter-block').length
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
  ;({ store, bookId } = await openBookForTest())
  await store.dispatch('MaterialsStore/changeMaterialsLoaded', true)
})

test('a long list comes page by page', async () => {
  setNotes(
    Array.from({ length: 100 }, (_, index) => ({ id: `n${index}`, start: '2.0', end: '2.4', note: 'x' })),
  )
  await mountTab()
  expect(count()).toBe(41)
  const [list] = find('.notes-wrapper')
  list?.scrollTo({ top: list.scrollHeight })
  await expect.poll(count).toBe(81)
})

test('one chapter is open at a time; a filter shows what it finds in all, in the words of notes and passages', async () => {
  const [first, second] = store.getters['PublicationStore/getMeta'](bookId)?.toc ?? []
  const [one, two] = [first, second].map((entry) => Number(entry?.id.slice(5)) + 1)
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
  expect([getHeaders(), count()]).toEqual([headers, 2])
  find('.chapter-block button')[0]?.click()
  await expect.poll(() => find('.chip-a, .chip-b').length).toBe(1)
  find('.chapter-block button')[1]?.click()
  await expect.poll(() => find('.chip-b').length).toBe(1)
  expect(find('.chip-a')).toEqual([])

  for (const [text, found] of [
    ['OLD house by', '.chip-a'],
    ['"don\'t drink', '.chip-b'],
  ] as const) {
    await search(text)
    await expect.poll(() => [count(), find(found).length]).toEqual([1, 1])
  }
  await search('nothing like it')
  await expect.poll(() => find('.no-data__header')[0]?.textContent).toBe('No notes found')
  await search('')
  await expect.poll(() => [getHeaders(), count()]).toEqual([headers, 2])
})

test('neighbouring passages are asked for together', () => {
  const places = [5, 900, 7, 204, 205].map((index) => ({
    index,
    annotation: new AnnotationMaterial({ start: '1.0', end: '1.4' }),
  }))
  expect(groupByRequest(places).map((run) => run.map(({ index }) => index))).toEqual([
    [5, 7, 204],
    [205],
    [900],
  ])
})
