import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent, nextTick, shallowRef } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import { createMeta } from '@/library/records/createMeta'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { PublicationStartLocator } from '@/reader/text/LocatorModel'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import { useStableText } from '@/reader/view/page/useStableText'

const stable = {
  scrollSelector: 'html',
  isMetaBlockInViewport: true,
  isScrolling: false,
  isFirstStableAfterMount: true,
} as const

let unmount = () => {}
const reloadRequest = shallowRef({})

async function openText({ isGuest = false, isOnline = true, isCompilation = false } = {}) {
  vi.spyOn(FeatureDetectorService, 'getDetections').mockResolvedValue({
    filesystem: true,
    indexDB: true,
    hasTouchEvents: false,
  })
  const open = vi.spyOn(PublicationNavigateLogicService, 'openPublication').mockResolvedValue()
  const positions = [{ hasRemoteUpdate: true, paraId: 'para_90', requiredLocator: '90.4.9' }]
  const loadReadingPosition = vi.fn(
    async () => positions.shift() ?? { hasRemoteUpdate: false, paraId: '', requiredLocator: '' },
  )
  const store = createStoreForTest({
    ContextStore: {
      getters: { inIframe: () => false, isOnline: () => isOnline },
      mutations: {
        setIsMetaBlockInViewport: () => undefined,
        setIsStableContent: () => undefined,
        setIsScrolling: () => undefined,
      },
    },
    OpenParameterStore: {
      getters: {
        getPublicationId: () => 'book',
        getPublicationType: () => 'Book',
        getReloadRequest: () => reloadRequest.value,
      },
    },
    ProgressStore: {
      getters: { getCurrentAudioPosition: () => () => new PublicationStartLocator() },
      actions: { loadReadingPosition, stopLoadReadingPosition: async () => undefined },
    },
    PublicationStore: {
      getters: {
        isCompilationOpen: () => isCompilation,
        getMeta: () => () => createMeta({ fileName: 'book' }),
      },
      mutations: {
        setIsShownTextSelection: () => undefined,
        setIsFABDisabled: () => undefined,
        setIsScrollStabled: () => undefined,
      },
    },
    RecentBookStore: { actions: { updateRecentBookItems: async () => undefined } },
    UserStore: { getters: { isGuestUser: () => isGuest } },
  })
  const report = vi.fn()
  let handleStableText!: ReturnType<typeof useStableText>['handleStableText']
  const view = defineComponent(() => {
    handleStableText = useStableText(report, () => undefined).handleStableText
    return () => null
  })
  ;({ unmount } = await mountForTest(view, { store }))
  return { rest: () => handleStableText(stable), report, open, loadReadingPosition }
}

afterEach(() => {
  unmount()
  vi.restoreAllMocks()
})

test('a newer place from another device is opened, once', async () => {
  const { rest, report, open, loadReadingPosition } = await openText()
  await rest()
  await expect
    .poll(() => open.mock.lastCall?.[2])
    .toEqual({ paragraphId: 'para_90', requiredLocator: '90.4.9' })
  await rest()
  expect(loadReadingPosition).toHaveBeenCalledOnce()
  expect(report).toHaveBeenCalledTimes(2)
})

test.each([{ isGuest: true }, { isOnline: false }, { isCompilation: true }])(
  'nobody asks for another place with %o',
  async (circumstances) => {
    const { rest, loadReadingPosition } = await openText(circumstances)
    await rest()
    expect(loadReadingPosition).not.toHaveBeenCalled()
  },
)

test('notes and marks are loaded once, and again with an updated text', async () => {
  const load = vi.spyOn(PublicationLogicService, 'loadUserMaterials').mockResolvedValue()
  const { rest } = await openText({ isGuest: true })
  await rest()
  await rest()
  expect(load).toHaveBeenCalledOnce()
  reloadRequest.value = {}
  await nextTick()
  await rest()
  expect(load).toHaveBeenCalledTimes(2)
})
