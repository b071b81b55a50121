import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, type Component } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import PopupHost from '@/controls/popups/PopupHost.vue'
import { setPopupTable } from '@/controls/popups/popupRegistry'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { createContentListItems } from '@/reader/panel/ContentListItem'
import ExtrasPopup from '@/reader/panel/ExtrasPopup.vue'
import TableOfContentsTab from '@/reader/panel/TableOfContentsTab.vue'
import { setReaderParts } from '@/reader/parts/ReaderParts'
import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

const toc = [
  { id: 'para_1', text: 'One' },
  { id: 'para_20', text: '' },
  { id: 'para_40', text: '<i>Two</i>' },
  { id: 'para_80', text: 'Three' },
]
const createRange = (paragraph: number) =>
  new InTextRangeLocator(new InTextLocator(paragraph, 0), new InTextLocator(paragraph, 9))
const openExtras = (extrasComponentName: 'NotesTab' | 'TableOfContentsTab') =>
  store.dispatch('ManagePopupStore/openPopup', {
    name: 'ExtrasPopup',
    popupContext: { extrasComponentName, extrasHeaderTitle: 'Header' },
  })
const openInfoPopup = (openFromExtras: boolean) =>
  store.dispatch('ManagePopupStore/openPopup', {
    name: 'AnnInfoPopup',
    shown: false,
    popupContext: {
      annotationIds: [],
      firstAttachableElementClass: '',
      secondAttachableElementClass: '',
      blockId: '',
      paraId: '',
      openFromExtras,
    },
  })
const getOpenedPopups = () => store.getters['ManagePopupStore/getOpenedPopups'].map(({ name }) => name)
const getSelected = () => document.querySelector('.toc-body .selected')?.textContent

let store: RootStore

beforeEach(async () => {
  store = createStoreForTest({
    ManagePopupStore,
    MediaDetectorStore: { getters: { mediaSize: () => ({ narrow: false, normal: false, wide: true }) } },
    PublicationStore: {
      getters: {
        getBookInfoView: () => () => ({ id: 'b', toc }),
        isCompilationOpen: () => false,
        isContentReady: () => true,
      },
    },
    BookStore: { getters: { getParaDirection: () => () => 'ltr' } },
    ProgressStore: { getters: { getReadingArea: () => createRange(57), isReadChapter: () => () => false } },
  })
  setPopupTable({ ExtrasPopup: { load: async () => ({ default: ExtrasPopup }) } })
  setReaderParts({
    TableOfContentsTab: TableOfContentsTab as Component,
    NotesTab: { render: () => h('p', { class: 'notes' }) },
  })
  await mountForTest(PopupHost, { store })
})

test('closing the panel also closes an info popup that was opened from it, but not one from the text', async () => {
  for (const [openFromExtras, remainingPopups] of [
    [true, []],
    [false, ['AnnInfoPopup']],
  ] as const) {
    await openExtras('NotesTab')
    await expect.poll(() => document.querySelector('.notes')).not.toBeNull()
    await openInfoPopup(openFromExtras)
    store.commit('ManagePopupStore/removeFromOpenedPopup', { name: 'ExtrasPopup' })
    await expect.poll(getOpenedPopups).toEqual(remainingPopups)
  }
})

test('the table of contents selects the visible chapter, and a click opens another one', async () => {
  const returnToParagraph = vi.spyOn(PublicationNavigateLogicService, 'returnToParagraph').mockResolvedValue()
  await openExtras('TableOfContentsTab')
  await expect.poll(getSelected).toBe('Two')
  const rows = [...document.querySelectorAll<HTMLElement>('.toc-body li')]
  expect(rows.map(({ textContent }) => textContent)).toEqual(['One', 'Two', 'Three'])
  rows[2]?.querySelector('button')?.click()
  await expect.poll(getSelected).toBe('Three')
  expect(returnToParagraph).toHaveBeenCalledExactlyOnceWith(expect.anything(), expect.anything(), {
    paragraphId: 'para_80',
  })
})

test('a tab that is opened with a key gets the focus, and its button gets the focus back when the panel closes', async () => {
  const popupContext = { extrasComponentName: 'TableOfContentsTab', extrasHeaderTitle: 'Header' } as const
  const clickHandlers = [
    () => openExtras('NotesTab'),
    () => store.dispatch('ManagePopupStore/updatePopupContext', { name: 'ExtrasPopup', popupContext }),
  ]
  const buttons = clickHandlers.map((handleClick) => {
    const button = document.createElement('button')
    button.addEventListener('click', () => void handleClick())
    return button
  })
  document.body.prepend(...buttons)
  onTestFinished(() => buttons.forEach((button) => button.remove()))
  const isInside = () => document.activeElement?.closest('.extras-popup') !== null
  await userEvent.keyboard('{Tab}{Enter}')
  await expect.poll(isInside).toBe(true)
  // The second button is directly before the panel, so Shift+Tab moves the focus to it.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}')
  await expect.poll(isInside).toBe(true)
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => document.activeElement).toBe(buttons[1])
})

test('section titles of a compilation are shown as plain text, chapter titles as markup', () => {
  const info = { getDirection: () => 'ltr' as const, isRead: () => true }
  const createItem = (isCompilation: boolean) =>
    createContentListItems([{ id: 'para_1', text: '<b>Sea</b><img onerror=x>', indentation: 3 }], {
      ...info,
      isCompilation,
    })[0]
  expect(createItem(true)).toMatchObject({
    text: '&lt;b&gt;Sea&lt;/b&gt;&lt;img onerror=x&gt;',
    isReadChapter: false,
  })
  expect(createItem(false)).toMatchObject({ text: '<b>Sea</b><img>', indentationClass: 'indentation-third' })
})
