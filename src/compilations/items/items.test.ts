import { expect, test } from 'vitest'
import type { ExcerptItem } from '@/compilations/items/ExcerptOrSection'
import {
  buildParagraphItems,
  convertSelectionToBookItem,
} from '@/compilations/items/convertSelectionToBookItem'
import { computeAudioDuration } from '@/compilations/items/itemAlignment'
import { sanitize } from '@/core/sanitize'

const excerpt: ExcerptItem = {
  _id: 'a',
  type: 'Selection',
  audio: '',
  content: sanitize('<span class="itm-wrap">Far away</span>'),
  wordsCount: 2,
  alignment: [],
  location: '',
  publication: { id: 'b1', slug: 'boats', name: 'Boats', author: 'Ann', paraNum: 7, locator: 'para_7' },
}

const renderExcerpt = (item: ExcerptItem, index = 4): Document =>
  new DOMParser().parseFromString(convertSelectionToBookItem(item, index, 9, 30).paragraph ?? '', 'text/html')

test.each([
  ['the number of its paragraph, if it is known', {}, '7', 'boats', 'Ann, Boats'],
  [
    'its position in the compilation instead of an unknown paragraph number',
    { publication: { ...excerpt.publication, paraNum: '' } },
    '1.5',
    'boats',
    'Ann, Boats',
  ],
  [
    'a link with the id of the book, if the slug is unknown',
    { publication: { id: 'b1', name: '"B" <i>' } },
    '1.5',
    'b1',
    '"B" <i>',
  ],
])('an excerpt shows %s', (_title, fields, number, slug, source) => {
  const page = renderExcerpt({ ...excerpt, ...fields })
  expect(page.querySelector('.block-num')?.getAttribute('data-id')).toBe(number)
  const link = page.querySelector<HTMLElement>('.selection-link')
  expect(link?.dataset.slug).toBe(slug)
  expect(link?.textContent).toBe(source)
})

test('an excerpt from an unknown book has no link', () => {
  const page = renderExcerpt({ ...excerpt, publication: {} })
  expect(page.body.textContent).toBe('Far away')
  expect(page.querySelector('.selection-link')).toBeNull()
})

test('each paragraph contains the number of words before it, and titles of sections are not counted', () => {
  const section = { _id: 's', type: 'Section', title: '<b>One</b>', compilationId: 'c' } as const
  const [, sectionParagraph, last] = buildParagraphItems([excerpt, section, excerpt])
  expect(sectionParagraph).toMatchObject({ id: 'para_2', words: 0, isSection: true })
  expect(sectionParagraph?.paragraph).toContain('&lt;b&gt;One')
  expect(last?.paragraph).toContain('data-before="2"')
  expect(last).toMatchObject({ id: 'para_3', isLast: true })
})

test('the duration of the narration is the sum of all excerpts', () => {
  const createItem = (...times: [number, number][]) => ({
    alignment: [times, []] as ExcerptItem['alignment'],
  })
  const notNarrated = { alignment: [] as [] }
  const items = [createItem([1000, 1500], [1500, 2600]), notNarrated, createItem([0, 400])]
  expect(computeAudioDuration(items)).toBe(2000)
})
