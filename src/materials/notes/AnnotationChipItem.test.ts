import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { AnnotationsStore } from '@/materials/AnnotationsStore'
import AnnotationChipItem from '@/materials/notes/AnnotationChipItem.vue'
import { highlightFilterText } from '@/materials/notes/highlightFilterText'
import { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

const annotation = new AnnotationMaterial({
  id: 'a',
  start: '1.0',
  end: '1.9',
  note: '<b>Odd</b>',
  category: 77,
})

/** Mounts two chips of the same annotation: one in the side panel and one in the margin. */
async function mountChips(listProps: { filterText?: string }) {
  const store = createStoreForTest({
    ManagePopupStore,
    AnnotationsStore,
    OpenParameterStore: {
      getters: { getPublicationOpenParameters: () => ({ publicationId: 'b' }) as never },
    },
    BookStore: { getters: { getParaDirection: () => () => 'rtl' } },
    CategoriesStore: {
      getters: {
        getCategories: () => [new AnnotationCategory({ id: 1 })],
        getCategoryColorById: () => (id) => (id === 1 ? '#fefe3c' : ''),
      },
    },
    MaterialsStore: {
      actions: { getHighlightedQuote: async () => ({ text: 'an <i> old house', dir: 'ltr' }) },
    },
  })
  const props = reactive({ annotation, ...listProps })
  const { element: list } = await mountForTest(AnnotationChipItem, { store, props })
  const { element: margin } = await mountForTest(AnnotationChipItem, {
    store,
    props: { annotation, showNoteMode: true, insideBook: true },
  })
  list.className = 'extras-popup'
  const find = (element: Element): HTMLElement => element.querySelector<HTMLElement>('.chip-item')!
  return { store, props, list: find(list), margin: find(margin) }
}

test('a click on a chip in the side panel highlights only that chip, until the next click on it', async () => {
  const { store, list, margin } = await mountChips({})
  const isOpen = () => store.getters['ManagePopupStore/isPopupOpened']('AnnInfoPopup')
  list.click()
  await expect.poll(isOpen).toBe(true)
  expect([list, margin].map(({ classList }) => classList.contains('active'))).toEqual([true, false])
  list.click()
  await expect.poll(() => list.classList.contains('active')).toBe(false)
  expect(isOpen()).toBe(false)
  await store.dispatch('AnnotationsStore/setActiveAnnIds', { annIds: ['a'], openFromExtras: false })
  await expect.poll(() => margin.classList.contains('active')).toBe(true)
  expect(list.classList.contains('active')).toBe(false)
})

test('a chip shows the quote as text with the filtered words highlighted, or the note as formatted text', async () => {
  const { props, list, margin } = await mountChips({ filterText: 'Old' })
  const getHighlightedWords = () =>
    [...list.querySelectorAll('.search-req')].map(({ textContent }) => textContent)
  await expect.poll(getHighlightedWords).toEqual(['old'])
  expect(list.textContent).toContain('an <i> old house')
  props.filterText = 'hous'
  await expect.poll(getHighlightedWords).toEqual([])
  expect([margin.dir, margin.querySelector('b')?.textContent]).toEqual(['rtl', 'Odd'])
})

test.each([
  ['a < b & c', '', 'a &lt; b &amp; c'],
  ['“Don’t” you?', `"don't you`, '<span class="search-req">“Don’t” you?</span>'],
  ['one old, house', 'old house', 'one <span class="search-req">old, house</span>'],
])('the text %j, filtered by %j, is shown as %j', (text, filterText, markup) => {
  expect(highlightFilterText(text, filterText)).toBe(markup)
})

test('a chip has the colour of the default category if its own category is missing', async () => {
  const { margin } = await mountChips({})
  const { borderInlineStartColor } = getComputedStyle(margin.querySelector('.chip-item-content')!)
  expect(borderInlineStartColor).toBe('rgb(254, 254, 60)')
})
