import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, reactive } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { LookupTabIds } from '@/core/constants/materials/LookupTabIds'
import type { RootStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import { showSelectableTextForTest } from '@/reader/selection/showSelectableTextForTest'
import { useTextSelection } from '@/reader/selection/useTextSelection'
import { deserialize, type InTextRangeLocator, PublicationStartLocator } from '@/reader/text/LocatorModel'

const openPopup = vi.fn()
const closePopup = vi.fn()
let unmount = () => {}
let selection: ReturnType<typeof useTextSelection>
let store: RootStore

const ALL_TABS = [LookupTabIds.EXPLORE, LookupTabIds.WIKI]

async function mountSelection({
  openPopups = [] as string[],
  answeringTabIds = ALL_TABS,
} = {}): Promise<void> {
  const openPopupNames = reactive(new Set(openPopups))
  showSelectableTextForTest(
    Object.fromEntries(Array.from({ length: 30 }, (_, index) => [index + 1, 'Some words'])),
  )
  store = createStoreForTest({
    AnnotationsStore: { getters: { getPlayingAnnId: () => () => '' } },
    BookStore: {
      getters: {
        getTextByRangeLocator: () => () => 'Some',
        getParaLanguage: () => () => 'en',
        isElementVoiced: () => (_bookId: string, paraId: string) => paraId === 'para_21',
      },
    },
    ContextStore: {
      getters: {
        isOnline: () => true,
        isReaderApp: () => true,
        isEditorApp: () => false,
        brand: () => 'qor',
        clientNodeContextGetter: () => ({ platformType: 'Desktop' }) as never,
      },
    },
    ManagePopupStore: {
      getters: {
        isPopupOpened: () => (name?: string) => openPopupNames.has(name ?? ''),
      },
      actions: {
        openPopup: async (_store, { name }) => {
          openPopup(name)
          openPopupNames.add(name)
        },
        closePopup: async (_store, { name = '' }) => {
          closePopup(name)
          openPopupNames.delete(name)
        },
      },
    },
    MaterialsStore: {
      getters: { getSelectedLocator: () => deserialize('1.0.4') as InTextRangeLocator },
      actions: { setSelectedLocator: async () => undefined },
    },
    OpenParameterStore: { getters: { getPublicationId: () => 'book', getParaId: () => '' } },
    PlaybackStore: {
      getters: { isDisplayScrubber: () => true },
      actions: { pause: async () => undefined },
    },
    ProgressStore: { getters: { getCurrentAudioPosition: () => () => new PublicationStartLocator() } },
    PublicationStore: {
      getters: {
        getMeta: () => () => null,
        isCompilationOpen: () => false,
        getLocatorFromStartToParaEnd: () => (range: InTextRangeLocator) => range,
      },
    },
    ReadingSettingsStore: {
      getters: {
        getReadingSettingsView: () => ({ dictionaryAutoOpen: true, wikiMode: true }) as never,
      },
    },
    UserStore: { getters: { isUserAdmin: () => false, isUserEditor: () => false, isGuestUser: () => false } },
    WikiStore: {
      getters: {
        getTranslatorLanguage: () => ({ name: '', language: '' }),
        answeringTabIds: () => answeringTabIds,
      },
      mutations: { setCurrentText: () => undefined },
      actions: { createExploreData: async () => undefined, cancelAllRequests: async () => undefined },
    },
  })
  const view = defineComponent(() => {
    selection = useTextSelection(() => undefined)
    return () => null
  })
  ;({ unmount } = await mountForTest(view, { store }))
}

function select(range: string): void {
  const locator = deserialize(range) as InTextRangeLocator
  const data = { locator, selectionMode: 'common' } as const
  selection.selectionEventHandler({ type: 'endSelection', data })
}

/** Reports that the selection menu is visible. The dictionary can then open by itself. */
const showMenu = () => selection.contextMenuHandler({ type: 'readyElementPosition', data: { top: 5 } })

/** The selected range for which the menu is open. */
const getMenuRange = () => selection.menu.value?.locator.serialize()

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  openPopup.mockReset()
  closePopup.mockReset()
})
afterEach(() => {
  unmount()
  vi.useRealTimers()
})

test.each([
  ['1.0.4', { isMultipleParaSelected: false, isMaxParaSelected: false, isElementVoiced: false }],
  ['1.0--20.4', { isMultipleParaSelected: true, isMaxParaSelected: false, isElementVoiced: false }],
  ['1.0--21.4', { isMultipleParaSelected: true, isMaxParaSelected: true, isElementVoiced: true }],
])(
  'the menu for the selection %s knows how many paragraphs are selected, and whether the last one is narrated',
  async (range, context) => {
    await mountSelection()
    select(range)
    expect(selection.menu.value?.menuOpenContext).toMatchObject(context)
  },
)

test('a new selection keeps a menu open that was about to close', async () => {
  await mountSelection()
  select('1.0.4')
  selection.removeFinishedSelectionAndMenu()
  await vi.advanceTimersByTimeAsync(100)
  select('2.0.4')
  await vi.advanceTimersByTimeAsync(1000)
  expect(getMenuRange()).toBe('2.0.4')
  selection.removeFinishedSelectionAndMenu()
  await vi.advanceTimersByTimeAsync(150)
  expect(getMenuRange()).toBeUndefined()
})

test('no menu opens while the note editor is open', async () => {
  await mountSelection({ openPopups: ['CreateAnnotationPopup'] })
  select('1.0.4')
  expect(getMenuRange()).toBeUndefined()
})

test('no menu opens for text that is no longer rendered', async () => {
  await mountSelection()
  select('1.0--99.4')
  expect(getMenuRange()).toBeUndefined()
})

test('the dictionary opens by itself, unless the user has already clicked an entry of the menu', async () => {
  await mountSelection()
  select('1.0.4')
  selection.contextMenuHandler({ type: 'closeContextMenu' })
  showMenu()
  expect(openPopup).not.toHaveBeenCalled()
  select('2.0.4')
  showMenu()
  expect(openPopup).toHaveBeenCalledExactlyOnceWith('DictionaryPopup')
})

test('the dictionary does not open without results, for several paragraphs or in a short window', async () => {
  await mountSelection({ answeringTabIds: [] })
  select('1.0.4')
  showMenu()
  unmount()
  await mountSelection()
  select('1.0--2.4')
  showMenu()
  const height = vi.spyOn(window, 'innerHeight', 'get').mockReturnValue(430)
  select('1.0.4')
  showMenu()
  expect(openPopup).not.toHaveBeenCalled()
  height.mockRestore()
  showMenu()
  expect(openPopup).toHaveBeenCalledOnce()
})

test('closing the selection menu closes a dictionary that has opened by itself', async () => {
  await mountSelection()
  select('1.0.4')
  showMenu()
  expect(openPopup).toHaveBeenCalledExactlyOnceWith('DictionaryPopup')
  selection.removeFinishedSelectionAndMenu(0)
  expect(closePopup).toHaveBeenCalledExactlyOnceWith('DictionaryPopup')
})

test('a dictionary that the user has opened stays open until the next selection', async () => {
  await mountSelection()
  select('1.0.4')
  await store.dispatch('ManagePopupStore/openPopup', { name: 'DictionaryPopup', popupContext: {} })
  selection.removeFinishedSelectionAndMenu(0)
  expect(closePopup).not.toHaveBeenCalled()
  select('2.0.4')
  expect(closePopup).toHaveBeenCalledExactlyOnceWith('DictionaryPopup')
})
