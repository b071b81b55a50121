import { afterEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import { createStoreForTest } from '@/core/createStoreForTest'
import { escapeText } from '@/core/SafeMarkup'
import { PublicationErrorHandlingLogicService } from '@/reader/opening/PublicationErrorHandlingLogicService'

type View = Awaited<ReturnType<typeof AssetsManager.getPublicationTrackingItemView>>

async function handleError(
  error: object,
  {
    page = 'slug',
    isDownloaded = false,
    isValid = true,
    paragraph = '',
    nextId = 'book',
    isPopupOpen = false,
  } = {},
) {
  const reactions: string[] = []
  const openId = ref('book')
  const view = { isContentDownloaded: isDownloaded, isAudioDownloaded: false } as View
  vi.spyOn(AssetsManager, 'getPublicationTrackingItemView').mockResolvedValue(view)
  vi.spyOn(AssetsManager, 'checkPublicationAssetsOnSources').mockImplementation(async () => {
    openId.value = nextId
    return [{ assetName: 'content', valid: isValid }]
  })
  vi.spyOn(AssetsManager, 'removePublication').mockImplementation(
    async (id) => void reactions.push(`remove ${id}`),
  )
  const store = createStoreForTest({
    ContextStore: { getters: { appState: () => page } },
    OpenParameterStore: { getters: { getPublicationId: () => openId.value } },
    PublicationStore: {
      getters: {
        getParagraphItems: () => [
          { id: 'para_1', index: 0, paraNum: 1, words: 2, paragraph: escapeText(paragraph) },
        ],
      },
    },
    LibraryStore: { actions: { updatePublicationSource: async () => undefined } },
    ManagePopupStore: {
      getters: { isPopupOpened: () => () => isPopupOpen },
      actions: {
        finishLoader: async () => undefined,
        openPopup: async (_store, { name }) => void reactions.push(name),
        openErrorToaster: async (_store, { text }) => void reactions.push(text ?? ''),
      },
    },
  })
  await PublicationErrorHandlingLogicService.openBookErrorHandling(store, (key) => key, error)
  return reactions
}

afterEach(() => vi.restoreAllMocks())

const removalReactions = ['remove book', 'BookDownloadedIncorrect']

test.each([
  [
    'damaged downloaded files',
    removalReactions,
    { type: 'networkError' },
    { isDownloaded: true, isValid: false },
  ],
  [
    'damaged downloaded files, while the user opens another publication',
    removalReactions,
    { type: 'networkError' },
    { isDownloaded: true, isValid: false, nextId: 'next book' },
  ],
  [
    'a paragraph without text in downloaded files',
    removalReactions,
    { type: 'bookScrollErrorEmptyContent' },
    { isDownloaded: true },
  ],
  [
    'a paragraph without text on the server',
    ['BookNotDownloadedPopup'],
    { type: 'bookScrollErrorEmptyContent' },
    {},
  ],
  ['a missing file', removalReactions, { code: 8 }, { isDownloaded: true }],
  [
    'a lost connection',
    ['PresentPublication.error.network', 'BookNotDownloadedPopup'],
    { type: 'networkError' },
    {},
  ],
  [
    'a lost connection, which the popup already reports',
    ['BookNotDownloadedPopup'],
    { type: 'networkError' },
    { isPopupOpen: true },
  ],
  [
    'a lost connection after leaving the reader',
    ['PresentPublication.error.network'],
    { type: 'networkError' },
    { page: 'library' },
  ],
  [
    'a missing header above text that is loaded',
    ['PresentPublication.error.network'],
    { type: 'networkError' },
    { paragraph: 'It rained.' },
  ],
  ['an unknown publication', ['BookNotDownloadedPopup'], { type: 'emptyData' }, {}],
])(
  'if a publication cannot be opened because of %s, the reactions are %j',
  async (_title, reactions, error, situation) => {
    expect(await handleError(error, situation)).toEqual(reactions)
  },
)
