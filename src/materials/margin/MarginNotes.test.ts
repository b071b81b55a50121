import { expect, test, vi } from 'vitest'
import { h, shallowRef } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { AnnotationsStore } from '@/materials/AnnotationsStore'
import MarginNotes from '@/materials/margin/MarginNotes.vue'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

const LINE = 50

const note = (id: string, start: number): AnnotationMaterial =>
  new AnnotationMaterial({ id, start: `1.${start}`, end: `1.${start + 1}`, note: `<p>${id}</p>` })

/** A paragraph with one mark in each line, the last two marks in one. */
async function mountNotes(isExpanded: boolean) {
  const notes = [note('a', 0), note('b', 1), note('c', 2), note('d', 3)]
  const press = shallowRef<MouseEvent>()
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
    style: `margin: 0; width: 300px; font-size: 20px; line-height: ${LINE}px`,
    innerHTML: [a, b, `${c} ${d}`].join('<br>'),
  })
  const column = () =>
    h('div', { class: 'annotation-sidebar', style: 'position: relative; width: 250px' }, [
      h(MarginNotes, { notes, isNear: true, clickEventHandler: press.value, onOpen }),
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
  return { store, press, onOpen, markers, tops, find }
}

test('notes of one line share a marker, whose press opens them all', async () => {
  const { markers, tops, onOpen } = await mountNotes(false)
  expect(tops.map((top) => top - tops[0]!)).toEqual([0, LINE, 2 * LINE, 2 * LINE])
  expect(markers().map(({ textContent }) => textContent?.trim())).toEqual(['', '', '2', '2'])
  const names = markers().map((marker) => marker.querySelector('button')?.ariaLabel)
  expect(names).toEqual(['Note: a', 'Note: b', 'Notes (2): c', 'Notes (2): d'])
  markers()[3]?.querySelector('button')?.click()
  expect(onOpen).toHaveBeenLastCalledWith(['c', 'd'])
})

test('expanded notes stand apart, and that of a pressed text level with it', async () => {
  const { store, press, tops, find } = await mountNotes(true)
  expect(tops.map((top) => top - tops[0]!)).toEqual([0, 118, 236, 354])
  const marked = find('[data-annotation-id="c"]')
  marked.addEventListener('click', (event) => (press.value = event))
  marked.click()
  const isLevel = () =>
    Math.abs(find('.chip-c').getBoundingClientRect().top - marked.getBoundingClientRect().top) <= 1
  await expect.poll(isLevel).toBe(true)
  await expect.poll(() => find('.chip-c').classList.contains('active')).toBe(true)
  expect(store.getters['AnnotationsStore/getActiveChipsData'].annIds).toEqual(['c'])
  document.body.addEventListener('click', (event) => (press.value = event), { once: true })
  document.body.click()
  await expect.poll(isLevel).toBe(false)
})
