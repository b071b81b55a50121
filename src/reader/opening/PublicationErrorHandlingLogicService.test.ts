import { afterEach, expect, test, vi } from 'vitest'
import { AssetsManager } from '@/assets/AssetsManager'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PublicationErrorHandlingLogicService } from '@/reader/opening/PublicationErrorHandlingLogicService'

type View = Awaited<ReturnType<typeof AssetsManager.getPublicationTrackingItemView>>

async function fail(failure: object, { page = 'slug', isDownloaded = false, isValid = true } = {}) {
  const shown: string[] = []
  const view = { isContentDownloaded: isDownloaded, isAudioDownloaded: false } as View
  vi.spyOn(AssetsManager, 'getPublicationTrackingItemView').mockResolvedValue(view)
  vi.spyOn(AssetsManager, 'checkPublicationAssetsOnSources').mockResolvedValue([
    { assetName: 'content', valid: isValid },
  ])
  vi.spyOn(AssetsManager, 'removePublication').mockImplementation(async () => void shown.push('removed'))
  const store = createStoreForTest({
    ContextStore: { getters: { appState: () => page } },
    OpenParameterStore: { getters: { getPublicationId: () => 'book' } },
    LibraryStore: { actions: { updatePublicationSource: async () => undefined } },
    ManagePopupStore: {
      actions: {
        finishLoader: async () => undefined,
        openPopup: async (_store, { name }) => void shown.push(name),
        openErrorToaster: async (_store, { text }) => void shown.push(text ?? ''),
      },
    },
  })
  await PublicationErrorHandlingLogicService.openBookErrorHandling(store, (key) => key, failure)
  return shown
}

afterEach(() => vi.restoreAllMocks())

const repaired = ['removed', 'BookDownloadedIncorrect']

test.each([
  ['a broken download', { type: 'networkError' }, { isDownloaded: true, isValid: false }, repaired],
  [
    'a paragraph without text on the device',
    { type: 'bookScrollErrorEmptyContent' },
    { isDownloaded: true },
    repaired,
  ],
  [
    'a paragraph without text on the server',
    { type: 'bookScrollErrorEmptyContent' },
    {},
    ['BookNotDownloadedPopup'],
  ],
  ['a missing file', { code: 8 }, { isDownloaded: true }, repaired],
  [
    'a lost network',
    { type: 'networkError' },
    {},
    ['PresentPublication.error.network', 'BookNotDownloadedPopup'],
  ],
  [
    'a lost network on another page',
    { type: 'networkError' },
    { page: 'library' },
    ['PresentPublication.error.network'],
  ],
  ['no data', { type: 'emptyData' }, {}, ['BookNotDownloadedPopup']],
])('%s shows %j', async (_name, failure, circumstances, shown) => {
  expect(await fail(failure, circumstances)).toEqual(shown)
})
