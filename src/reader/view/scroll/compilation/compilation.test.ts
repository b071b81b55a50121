import { afterEach, expect, test } from 'vitest'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import type { ExcerptOrSection } from '@/compilations/items/ExcerptOrSection'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { sanitize } from '@/core/sanitize'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'
import { ProgressStore } from '@/progress/ProgressStore'
import { BookScrollEvents } from '@/reader/publication/events/BookScrollEvents'
import type { ScrollEvent } from '@/reader/publication/events/ScrollEvent'
import BookScroll from '@/reader/view/scroll/BookScroll.vue'
import { ContextStore } from '@/start/context/ContextStore'
import { readerStores } from '@/start/readerStores'

let store: RootStore
let events: ScrollEvent[]
let unmount = () => {}

const section: ExcerptOrSection = {
  _id: 'heading',
  type: 'Section',
  compilationId: 'mine',
  title: 'Ships & sails',
  clientSortId: 'new',
}
const excerpt: ExcerptOrSection = {
  _id: 'excerpt',
  type: 'Selection',
  audio: '',
  content: sanitize('<span class="itm-wrap">Far away</span>'),
  wordsCount: 2,
  language: 'ar',
  alignment: [],
  location: '',
  publication: {},
}

async function openCompilation(selections: ExcerptOrSection[]): Promise<void> {
  store = createStoreForTest({
    ...readerStores,
    ContextStore,
    ManagePopupStore,
    MediaDetectorStore,
    ProgressStore,
    CompilationsStore: {
      ...CompilationsStore,
      actions: {
        ...CompilationsStore.actions,
        readMeta: async () => null,
        initPublicationContent: async ({ commit }) => commit('CompilationsStore/setContent', { selections }),
      },
    },
  })
  store.commit('PublicationStore/setStoreName', 'CompilationsStore')
  store.commit('OpenParameterStore/setOpenParameters', { publicationId: 'mine', paraId: '' })
  store.commit('PublicationStore/setTransitionOver', true)
  events = []
  store.subscribe(({ type, payload }) => {
    if (type === 'PublicationStore/setBookScrollEvent') events.push(payload as ScrollEvent)
  })
  ;({ unmount } = await mountForTest(BookScroll, { store }))
  await expect.poll(() => events.map(({ type }) => type)).toContain(BookScrollEvents.STABLE)
}

const click = (selector: string) => document.querySelector<HTMLElement>(selector)!.click()

afterEach(() => unmount())

test('in edit mode, the user can rename and move a section, and open the menu of an excerpt', async () => {
  await openCompilation([section, excerpt])
  expect(document.querySelector('.section-content #para_1')?.textContent).toBe('Ships & sails')
  expect(document.querySelector('.compilation-controls')).toBeNull()

  store.commit('CompilationsStore/setIsEditMode', true)
  await expect
    .poll(() => document.querySelector('.compilation-controls')?.className)
    .toContain('control-para_2')
  expect(document.querySelector<HTMLInputElement>('.section-view input')?.value).toBe('Ships & sails')

  click('.compilation-controls .hidden-controls')
  expect(events.find(({ type }) => type === BookScrollEvents.OPEN_COMPILATION_EDIT_MENU)).toMatchObject({
    data: { selector: 'control-para_2', paraId: 'para_2', direction: 'rtl' },
  })

  const input = document.querySelector<HTMLInputElement>('.section-view input')!
  const button = document.querySelector('.section-controls button')
  input.value = 'Boats < ships & <b>'
  input.dispatchEvent(new Event('input', { bubbles: true }))
  input.dispatchEvent(new Event('change', { bubbles: true }))
  await expect
    .poll(() => store.getters['CompilationsStore/getSectionTitleByParaId']('mine', 'para_1'))
    .toBe(input.value)
  // The user may click this button right after typing, so it must not be replaced.
  expect(button?.isConnected).toBe(true)
  click('.section-controls button')
  const popupContext = store.getters['ManagePopupStore/getPopupContext'](PopupNames.CONFIRM_POPUP)
  expect(popupContext).toMatchObject({ title: expect.stringContaining('Boats &lt; ships &amp; &lt;b&gt;') })

  const getItemOrder = () =>
    [...document.querySelectorAll('.item')].map((item) => item.querySelector('input, p')?.tagName)
  // The user moves the section with the keyboard, so the button has the focus.
  document.querySelector<HTMLElement>('.section-view .move-controls button:last-of-type')!.focus()
  click('.section-view .move-controls button:last-of-type')
  await expect.poll(getItemOrder).toEqual(['P', 'INPUT'])
  await expect.poll(() => document.activeElement?.closest('.section-view')).toBeTruthy()
  click('.section-view .move-controls button')
  await expect.poll(getItemOrder).toEqual(['INPUT', 'P'])
})

test('an empty compilation explains how to add excerpts, except in edit mode', async () => {
  await openCompilation([])
  expect(document.querySelector('.compilation-empty-placeholder')).not.toBeNull()
  store.commit('CompilationsStore/setIsEditMode', true)
  await expect.poll(() => document.querySelector('.compilation-empty-placeholder')).toBeNull()
})
