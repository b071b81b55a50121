import { afterEach, expect, test } from 'vitest'
import { reactive } from 'vue'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createTestStore } from '@/core/createTestStore'
import type { RunningStore } from '@/core/readerStore'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'
import { ProgressStore } from '@/progress/ProgressStore'
import { BookScrollEvents } from '@/reader/publication/BookScrollEvents'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import type { ScrollEvent } from '@/reader/publication/facade/PublicationState'
import BookScroll from '@/reader/view/scroll/BookScroll.vue'
import { ContextStore } from '@/start/context/ContextStore'
import { readerStores } from '@/start/readerStores'

const compilation = reactive({ items: [] as ParagraphItem[], isEditMode: false })
let store: RunningStore
let events: ScrollEvent[]
let unmount = () => {}

const section: ParagraphItem = {
  id: 'para_1',
  index: 0,
  paraNum: 1,
  words: 1,
  isSection: true,
  clientSortId: 'new',
  paragraph: '<span class="itm-wrap">Ships &amp; sails</span>',
}
const excerpt: ParagraphItem = {
  id: 'para_2',
  index: 1,
  paraNum: 2,
  words: 2,
  direction: 'rtl',
  paragraph: '<p id="para_2" data-before="0" data-ww="">Far away</p>',
}

async function openCompilation(items: ParagraphItem[]): Promise<void> {
  Object.assign(compilation, { items, isEditMode: false })
  store = createTestStore({
    ...readerStores,
    ContextStore,
    ManagePopupStore,
    MediaDetectorStore,
    ProgressStore,
    CompilationsStore: {
      ...CompilationsStore,
      getters: {
        ...CompilationsStore.getters,
        getParagraphItems: () => compilation.items,
        getIsEditMode: () => compilation.isEditMode,
        isContentReady: () => compilation.items.length > 0,
      },
    },
  })
  store.commit('PublicationStore/setStoreName', 'CompilationsStore')
  store.commit('OpenParameterStore/setOpenParameters', { publicationId: 'mine', paraId: '' })
  store.commit('PublicationStore/setTransitionOver', true)
  events = []
  const props = { onBookScrollEvent: (event: ScrollEvent) => events.push(event) }
  ;({ unmount } = await mountForTest(BookScroll, { store, props }))
  await expect.poll(() => events.map(({ type }) => type)).toContain(BookScrollEvents.STABLE)
}

const press = (selector: string) => document.querySelector<HTMLElement>(selector)!.click()

afterEach(() => unmount())

test('a compilation shows its sections and excerpts, and in edit mode the controls of each', async () => {
  await openCompilation([section, excerpt])
  expect(document.querySelector('.section-content #para_1')?.textContent).toBe('Ships & sails')
  expect(document.querySelector('.compilation-controls')).toBeNull()

  compilation.isEditMode = true
  await expect
    .poll(() => document.querySelector('.compilation-controls')?.className)
    .toContain('control-para_2')
  expect(document.querySelector<HTMLInputElement>('.section-view input')?.value).toBe('Ships & sails')

  const actions: unknown[] = []
  store.subscribeAction({ before: ({ type, payload }) => actions.push([type, payload]) })
  press('.section-view .move-controls button:last-of-type')
  press('.compilation-controls .move-controls button')
  press('.compilation-controls .hidden-controls')
  const item = { compilationId: 'mine', paraId: 'para_2' }
  expect(actions).toEqual([
    ['CompilationsStore/moveSelectionDown', { compilationId: 'mine', paraId: 'para_1', clientSortId: 'new' }],
    ['CompilationsStore/moveSelectionUp', item],
  ])
  expect(events.find(({ type }) => type === BookScrollEvents.OPEN_COMPILATION_EDIT_MENU)?.data).toEqual({
    selector: 'control-para_2',
    paraId: 'para_2',
    direction: 'rtl',
  })

  compilation.items = [{ ...excerpt, index: 0 }]
  await expect.poll(() => document.querySelectorAll('.item').length).toBe(1)
})

test('an empty compilation says how to fill it, but not while it is edited', async () => {
  await openCompilation([])
  expect(document.querySelector('.compilation-empty-placeholder')).not.toBeNull()
  compilation.isEditMode = true
  await expect.poll(() => document.querySelector('.compilation-empty-placeholder')).toBeNull()
})
