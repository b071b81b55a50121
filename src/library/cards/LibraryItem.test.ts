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

async function show(publication: BookRecord | CollectionRecord, world: CardTestState = {}, props = {}) {
  card = await mountForTest(LibraryItem, {
    store: createCardStoreForTest(world),
    props: { publication, ...props },
    paths: cardPaths,
  })
  return card.element
}

const textOf = (element: HTMLElement): string =>
  [...element.querySelectorAll('.book-description > *')]
    .map(({ textContent }) => textContent?.trim())
    .join(' | ')

beforeEach(() => {
  vi.spyOn(AssetsManager, 'buildBookCoverPath').mockResolvedValue('')
})
afterEach(() => card.unmount())

test.each([
  ['a book', new BookRecord(fox), {}, {}, 'The Fox | Ada Quill | 1:01 m'],
  ['a record without anything', new BookRecord({ id: '7' }), {}, {}, ' |  | 0:00 m'],
  [
    'a book beside collections',
    new BookRecord(fox),
    {},
    { showEmptyRow: true },
    'The Fox | Ada Quill | 1:01 m | ',
  ],
  ['a collection', collection, {}, { showEmptyRow: true }, 'The Fox | Ada Quill | 1:01 m | 2 books'],
  ['the second edition', new BookRecord(fox), { brand: 'vorla' }, {}, 'The Fox | 1:01 m'],
] as const)('%s is a whole card', async (_, publication, world, props, text) => {
  const element = await show(publication, world, props)
  expect(textOf(element)).toBe(text)
  await expect.poll(() => element.querySelector('img')?.naturalWidth).toBeGreaterThan(0)
})

test.each([
  [{ isContentDownloaded: true }, 0],
  [{ isContentDownloaded: true, isAudioDownloaded: true, audio: true }, 1],
])('with %o there are %i downloaded marks', async (fields, count) => {
  const element = await show(new BookRecord({ ...fox, ...fields }))
  expect(element.querySelectorAll('.download-cloud').length).toBe(count)
})

test.each([
  [0.5, false, undefined],
  [40.5, false, '40.5%'],
  [100, true, 'completed'],
])('%d per cent read, completed: %s', async (readPercent, completed, shown) => {
  const element = await show(new BookRecord(fox), { progress: { readPercent, completed } })
  const bar = element.querySelector<HTMLElement>('.progress-val')
  const badge = element.querySelector('.completed-block') ? 'completed' : undefined
  expect(bar?.style.width ?? badge).toBe(shown)
})

test('a press on the heart reaches neither the link nor the card, and the heart follows the store', async () => {
  const world = reactive({ isGuest: false, favouriteIds: [] as string[] })
  const element = await show(new BookRecord(fox), world)
  const pressCard = vi.fn()
  element.addEventListener('click', pressCard)
  const heart = element.querySelector<HTMLElement>('.favourites-button')
  heart?.click()
  expect([pressCard.mock.calls.length, card.router.currentRoute.value.name]).toEqual([0, 'library'])
  expect(heart?.ariaLabel).toBe('Add to favorites')
  world.favouriteIds = ['7']
  await nextTick()
  expect(heart?.ariaLabel).toBe('Remove from favorites')

  element.querySelector<HTMLElement>('.book-image-box')?.click()
  await expect.poll(() => card.router.currentRoute.value.name).toBe('slug')
})

test('authors are links once they have a page, unless they are nobody', async () => {
  const authorList = [{ name: 'Ada Quill', slug: 'ada' }, { name: 'ANONYMOUS' }]
  const element = await show(new BookRecord({ ...fox, authorList }))
  const authors = [...element.querySelectorAll('.book-author > *')]
  expect(authors.map(({ tagName, textContent }) => `${tagName} ${textContent?.trim()}`)).toEqual([
    'A Ada Quill,',
    'SPAN ANONYMOUS',
  ])
})
