import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { LookupTabIds } from '@/core/constants/materials/LookupTabIds'
import { mountForTest } from '@/layouts/mountForTest'
import { showSelectableTextForTest } from '@/reader/selection/showSelectableTextForTest'
import { useTextSelection } from '@/reader/selection/useTextSelection'
import { deserialize, type InTextRangeLocator, PublicationStartLocator } from '@/reader/text/LocatorModel'

const openPopup = vi.fn()
const closePopup = vi.fn()
let unmount = () => {}
let selection: ReturnType<typeof useTextSelection>

const WORDS = [LookupTabIds.EXPLORE, LookupTabIds.WIKI]

async function start({
  openPopups = [] as string[],
  dictionaryContext = {},
  answeringTabIds = WORDS,
} = {}): Promise<void> {
  showSelectableTextForTest(
    Object.fromEntries(Array.from({ length: 30 }, (_, index) => [index + 1, 'Some words'])),
  )
  const store = createStoreForTest({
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
        isPopupOpened: () => (name?: string) => openPopups.includes(name ?? ''),
        getPopupContext: () => () => dictionaryContext,
      },
      actions: {
        openPopup: async (_store, popup) => openPopup(popup.name),
        closePopup: async (_store, popup) => closePopup(popup.name),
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

const opened = () => selection.menu.value?.locator.serialize()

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
])('the menu for %s', async (range, context) => {
  await start()
  select(range)
  expect(selection.menu.value?.menuOpenContext).toMatchObject(context)
})

test('a menu that was about to close stays open for the next selection', async () => {
  await start()
  select('1.0.4')
  selection.resetSelectionAndHideMenu()
  await vi.advanceTimersByTimeAsync(100)
  select('2.0.4')
  await vi.advanceTimersByTimeAsync(1000)
  expect(opened()).toBe('2.0.4')
  selection.resetSelectionAndHideMenu()
  await vi.advanceTimersByTimeAsync(150)
  expect(opened()).toBeUndefined()
})

test('no menu comes for text that is gone, nor over an editor', async () => {
  await start({ openPopups: ['CreateAnnotationPopup'] })
  select('1.0.4')
  expect(opened()).toBeUndefined()
  unmount()
  await start()
  select('1.0--99.4')
  expect(opened()).toBeUndefined()
})

test('the dictionary comes by itself, but not after a quick press in the menu', async () => {
  await start()
  const showMenu = () => selection.contextMenuHandler({ type: 'readyElementPosition', data: { top: 5 } })
  select('1.0.4')
  selection.contextMenuHandler({ type: 'closeContextMenu' })
  showMenu()
  expect(openPopup).not.toHaveBeenCalled()
  select('2.0.4')
  showMenu()
  expect(openPopup).toHaveBeenCalledExactlyOnceWith('DictionaryPopup')
})

test('the dictionary stays away from words that it knows nothing of, and from a phone held sideways', async () => {
  const showMenu = () => selection.contextMenuHandler({ type: 'readyElementPosition', data: { top: 5 } })
  await start({ answeringTabIds: [] })
  select('1.0.4')
  showMenu()
  unmount()
  await start()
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

test.each([
  ['that came by itself goes with its menu', {}, 2],
  ['that was asked for goes with its words', { activeTabId: LookupTabIds.WIKI }, 1],
])('the dictionary %s', async (_, dictionaryContext, times) => {
  await start({ openPopups: ['DictionaryPopup'], dictionaryContext })
  select('1.0.4')
  expect(closePopup).toHaveBeenCalledExactlyOnceWith('DictionaryPopup')
  selection.resetSelectionAndHideMenu(0)
  expect(closePopup).toHaveBeenCalledTimes(times)
})
