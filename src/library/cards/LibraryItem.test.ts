import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import { mountForTest } from '@/layouts/mountForTest'
import { cardPaths, createCardStoreForTest, type CardTestState } from '@/library/cards/createCardStoreForTest'
import LibraryItem from '@/library/cards/LibraryItem.vue'
import { BookRecord } from '@/library/records/BookRecord'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import type { RawPublication } from '@/library/records/PublicationFields'

const fox: RawPublication = {
  id: '7',
  slug: 'fox',
  name: 'The Fox',
  author: 'Ada Quill',
  readingTime: 61_000,
}
const collection = new CollectionRecord({ ...fox, type: 'Collection', items: [{ id: '8' }, { id: '9' }] })

let card: Awaited<ReturnType<typeof mountForTest>>

async function mountCard(publication: BookRecord | CollectionRecord, state: CardTestState = {}, props = {}) {
  card = await mountForTest(LibraryItem, {
    store: createCardStoreForTest(state),
    props: { publication, ...props },
    paths: cardPaths,
  })
  return card.element
}

const getDescription = (element: HTMLElement): string =>
  [...element.querySelectorAll('.book-description > *')]
    .map(({ textContent }) => textContent?.trim())
    .join(' | ')

beforeEach(() => {
  vi.spyOn(AssetsManager, 'buildBookCoverPath').mockResolvedValue('')
})
afterEach(() => card.unmount())

test.each([
  ['a book', new BookRecord(fox), {}, {}, 'The Fox | Ada Quill | 1:01 m'],
  ['an empty record', new BookRecord({ id: '7' }), {}, {}, ' |  | 0:00 m'],
  [
    'a book next to collections',
    new BookRecord(fox),
    {},
    { showEmptyRow: true },
    'The Fox | Ada Quill | 1:01 m | ',
  ],
  ['a collection', collection, {}, { showEmptyRow: true }, 'The Fox | Ada Quill | 1:01 m | 2 books'],
  ['a book in the Vorla edition', new BookRecord(fox), { brand: 'vorla' }, {}, 'The Fox | 1:01 m'],
] as const)(
  'the card of %s shows its texts and an image',
  async (_title, publication, state, props, text) => {
    const element = await mountCard(publication, state, props)
    expect(getDescription(element)).toBe(text)
    await expect.poll(() => element.querySelector('img')?.naturalWidth).toBeGreaterThan(0)
  },
)

test.each([
  [{ isContentDownloaded: true }, 0],
  [{ isContentDownloaded: true, isAudioDownloaded: true, audio: true }, 1],
])('the card of a book with %o shows %i download icons', async (fields, count) => {
  const element = await mountCard(new BookRecord({ ...fox, ...fields }))
  expect(element.querySelectorAll('.download-cloud').length).toBe(count)
})

test.each([
  ['no progress for a book of which less than one per cent is read', 0.5, false, undefined],
  ['a progress bar for a book that is partly read', 40.5, false, '40.5%'],
  ['a check mark for a completed book', 100, true, 'completed'],
])('the cover shows %s', async (_title, readPercent, completed, expected) => {
  const element = await mountCard(new BookRecord(fox), { progress: { readPercent, completed } })
  const bar = element.querySelector<HTMLElement>('.progress-val')
  const badge = element.querySelector('.completed-block') ? 'completed' : undefined
  expect(bar?.style.width ?? badge).toBe(expected)
})

test('a click on the heart does not open the book, and the heart shows changes of the store', async () => {
  const state = reactive({ isGuest: false, favouriteIds: [] as string[] })
  const element = await mountCard(new BookRecord(fox), state)
  const onCardClick = vi.fn()
  element.addEventListener('click', onCardClick)
  const heart = element.querySelector<HTMLElement>('.favourites-button')
  heart?.click()
  expect([onCardClick.mock.calls.length, card.router.currentRoute.value.name]).toEqual([0, 'library'])
  expect(heart?.ariaLabel).toBe('Add to favorites')
  state.favouriteIds = ['7']
  await nextTick()
  expect(heart?.ariaLabel).toBe('Remove from favorites')

  element.querySelector<HTMLElement>('.book-image-box')?.click()
  await expect.poll(() => card.router.currentRoute.value.name).toBe('slug')
})

test('authors are links, except for "anonymous"', async () => {
  const authorList = [{ name: 'Ada Quill', slug: 'ada' }, { name: 'ANONYMOUS' }]
  const element = await mountCard(new BookRecord({ ...fox, authorList }))
  const authors = [...element.querySelectorAll('.book-author > *')]
  expect(authors.map(({ tagName, textContent }) => `${tagName} ${textContent?.trim()}`)).toEqual([
    'A Ada Quill,',
    'SPAN ANONYMOUS',
  ])
})
