import { expect, test, vi } from 'vitest'
import { h, shallowRef } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { AnnotationsStore } from '@/materials/AnnotationsStore'
import MarginNotes from '@/materials/margin/MarginNotes.vue'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

/** In px. */
const LINE_HEIGHT = 50

const createNote = (id: string, start: number): AnnotationMaterial =>
  new AnnotationMaterial({ id, start: `1.${start}`, end: `1.${start + 1}`, note: `<p>${id}</p>` })

/** Mounts a paragraph with four annotations: one each on the first two lines, and two on the third. */
async function mountNotes(isExpanded: boolean) {
  const notes = [createNote('a', 0), createNote('b', 1), createNote('c', 2), createNote('d', 3)]
  const lastClick = shallowRef<MouseEvent>()
  const onOpen = vi.fn()
  const store = createStoreForTest({
    AnnotationsStore,
    BookStore: { getters: { getParaDirection: () => () => 'ltr' } },
    CategoriesStore: {
      getters: {
        getCategories: () => [],
        getAnnClassByCategoryId: () => String,
        getCategoryColorById: () => () => '#fefe3c',
      },
    },
    PlaybackStore: { getters: { isPlaying: () => false } },
    ReadingSettingsStore: { getters: { getExpandedNotesMode: () => isExpanded, getFontName: () => '' } },
  })
  const mark = ({ id }: AnnotationMaterial) => `<span data-annotation-id="${id}">${id}</span>`
  const [a, b, c, d] = notes.map(mark)
  const paragraph = h('p', {
    id: 'para_1',
    'data-ww': '',
    style: `margin: 0; width: 300px; font-size: 20px; line-height: ${LINE_HEIGHT}px`,
    innerHTML: [a, b, `${c} ${d}`].join('<br>'),
  })
  const column = () =>
    h('div', { class: 'annotation-sidebar', style: 'position: relative; width: 250px' }, [
      h(MarginNotes, { notes, isNear: true, clickEventHandler: lastClick.value, onOpen }),
    ])
  const item = () =>
    h('div', { class: `book-scroll-block ${isExpanded ? 'margin-notes-on' : ''}` }, [
      h('div', { class: 'item', style: 'display: flex' }, [h('div', [paragraph]), column()]),
    ])
  const { element } = await mountForTest(item, { store })
  const markers = () => [...element.querySelectorAll<HTMLElement>('.annotation-wrapper')]
  await expect.poll(() => markers().length).toBe(4)
  const tops = markers().map(({ style }) => parseFloat(style.top))
  const find = (selector: string) => element.querySelector<HTMLElement>(selector)!
  return { store, lastClick, onOpen, markers, tops, find }
}

test('notes on the same line share a marker, and a click on it opens all of them', async () => {
  const { markers, tops, onOpen } = await mountNotes(false)
  expect(tops.map((top) => top - tops[0]!)).toEqual([0, LINE_HEIGHT, 2 * LINE_HEIGHT, 2 * LINE_HEIGHT])
  expect(markers().map(({ textContent }) => textContent?.trim())).toEqual(['', '', '2', '2'])
  const names = markers().map((marker) => marker.querySelector('button')?.ariaLabel)
  expect(names).toEqual(['Note: a', 'Note: b', 'Notes (2): c', 'Notes (2): d'])
  markers()[3]?.querySelector('button')?.click()
  expect(onOpen).toHaveBeenLastCalledWith(['c', 'd'])
})

test('expanded notes do not overlap, and a click on annotated text moves its note next to it', async () => {
  const { store, lastClick, tops, find } = await mountNotes(true)
  expect(tops.map((top) => top - tops[0]!)).toEqual([0, 118, 236, 354])
  const annotatedText = find('[data-annotation-id="c"]')
  annotatedText.addEventListener('click', (event) => (lastClick.value = event))
  annotatedText.click()
  const isNextToText = () =>
    Math.abs(find('.chip-c').getBoundingClientRect().top - annotatedText.getBoundingClientRect().top) <= 1
  await expect.poll(isNextToText).toBe(true)
  await expect.poll(() => find('.chip-c').classList.contains('active')).toBe(true)
  expect(store.getters['AnnotationsStore/getActiveChipsData'].annIds).toEqual(['c'])
  document.body.addEventListener('click', (event) => (lastClick.value = event), { once: true })
  document.body.click()
  await expect.poll(isNextToText).toBe(false)
})
