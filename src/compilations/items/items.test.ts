import { expect, test } from 'vitest'
import type { ExcerptItem } from '@/compilations/items/CompilationEntry'
import { composeContent, convertSelectionToBookItem } from '@/compilations/items/convertSelectionToBookItem'
import { computeAudioDuration } from '@/compilations/items/itemAlignment'

const excerpt: ExcerptItem = {
  _id: 'a',
  type: 'Selection',
  audio: '',
  content: '<span class="itm-wrap">Far away</span>',
  wordsCount: 2,
  alignment: [],
  location: '',
  publication: { id: 'b1', slug: 'boats', name: 'Boats', author: 'Ann', paraNum: 7, locator: 'para_7' },
}

const parse = (item: ExcerptItem, index = 4): Document =>
  new DOMParser().parseFromString(convertSelectionToBookItem(item, index, 9, 30).paragraph ?? '', 'text/html')

test.each([
  ['its number in the book', {}, '7', 'boats', 'Ann, Boats'],
  [
    'a number of its own',
    { publication: { ...excerpt.publication, paraNum: '' } },
    '1.5',
    'boats',
    'Ann, Boats',
  ],
  ['the book by its id', { publication: { id: 'b1', name: '"B" <i>' } }, '1.5', 'b1', '"B" <i>'],
])('an excerpt shows %s', (_, fields, number, slug, source) => {
  const page = parse({ ...excerpt, ...fields })
  expect(page.querySelector('.block-num')?.getAttribute('data-id')).toBe(number)
  const link = page.querySelector<HTMLElement>('.selection-link')
  expect(link?.dataset.slug).toBe(slug)
  expect(link?.textContent).toBe(source)
})

test('an excerpt from nowhere has no link', () => {
  const page = parse({ ...excerpt, publication: {} })
  expect(page.body.textContent).toBe('Far away')
  expect(page.querySelector('.selection-link')).toBeNull()
})

test('words are counted up to each item, headings without any', () => {
  const section = { _id: 's', type: 'Section', title: '<b>One</b>', compilationId: 'c' } as const
  const [, heading, last] = composeContent([excerpt, section, excerpt])
  expect(heading).toMatchObject({ id: 'para_2', words: 0, isSection: true })
  expect(heading?.paragraph).toContain('&lt;b&gt;One')
  expect(last?.paragraph).toContain('data-before="2"')
  expect(last).toMatchObject({ id: 'para_3', isLast: true })
})

test('the narration lasts as long as its excerpts', () => {
  const times = (...spans: [number, number][]) => ({ alignment: [spans, []] as ExcerptItem['alignment'] })
  expect(computeAudioDuration([times([1000, 1500], [1500, 2600]), { alignment: [] }, times([0, 400])])).toBe(
    2000,
  )
})
