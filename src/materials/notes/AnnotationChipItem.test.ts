import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { AnnotationsStore } from '@/materials/AnnotationsStore'
import AnnotationChipItem from '@/materials/notes/AnnotationChipItem.vue'
import { highlightFilterText } from '@/materials/notes/highlightFilterText'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

const annotation = new AnnotationMaterial({ id: 'a', start: '1.0', end: '1.9', note: '<b>Odd</b>' })

async function mountChips(shared: { filterText?: string }) {
  const store = createStoreForTest({
    ManagePopupStore,
    AnnotationsStore,
    OpenParameterStore: {
      getters: { getPublicationOpenParameters: () => ({ publicationId: 'b' }) as never },
    },
    BookStore: { getters: { getParaDirection: () => () => 'rtl' } },
    CategoriesStore: { getters: { getCategoryColorById: () => () => '#fefe3c' } },
    MaterialsStore: {
      actions: { getHighlightedQuote: async () => ({ text: 'an <i> old house', dir: 'ltr' }) },
    },
  })
  const props = reactive({ annotation, ...shared })
  const { element: list } = await mountForTest(AnnotationChipItem, { store, props })
  const { element: margin } = await mountForTest(AnnotationChipItem, {
    store,
    props: { annotation, showNoteMode: true, insideBook: true },
  })
  list.className = 'extras-popup'
  const find = (element: Element): HTMLElement => element.querySelector<HTMLElement>('.chip-item')!
  return { store, props, list: find(list), margin: find(margin) }
}

test('a pressed chip of the panel lights alone, and goes dark with the second press', async () => {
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

test('the quote is text, with marks that follow the filter; the note is markup in the direction of the text', async () => {
  const { props, list, margin } = await mountChips({ filterText: 'Old' })
  const found = () => [...list.querySelectorAll('.search-req')].map(({ textContent }) => textContent)
  await expect.poll(found).toEqual(['old'])
  expect(list.textContent).toContain('an <i> old house')
  props.filterText = 'hous'
  await expect.poll(found).toEqual([])
  expect([margin.dir, margin.querySelector('b')?.textContent]).toEqual(['rtl', 'Odd'])
})

test.each([
  ['a < b & c', '', 'a &lt; b &amp; c'],
  ['“Don’t” you?', `"don't you`, '<span class="search-req">“Don’t” you?</span>'],
  ['one old, house', 'old house', 'one <span class="search-req">old, house</span>'],
])('%s with the filter "%s"', (text, filterText, markup) => {
  expect(highlightFilterText(text, filterText)).toBe(markup)
})
