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

const stableEvent = {
  scrollSelector: 'html',
  isMetaBlockInViewport: true,
  isScrolling: false,
  isFirstStableAfterMount: true,
} as const

let unmount = () => {}
const reloadRequest = shallowRef({})
const publicationId = shallowRef('book')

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
        getPublicationId: () => publicationId.value,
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
  const emitStable = vi.fn()
  let handleStableText!: ReturnType<typeof useStableText>['handleStableText']
  const view = defineComponent(() => {
    handleStableText = useStableText(emitStable, () => undefined).handleStableText
    return () => null
  })
  ;({ unmount } = await mountForTest(view, { store }))
  return { reportStable: () => handleStableText(stableEvent), emitStable, open, loadReadingPosition }
}

afterEach(() => {
  unmount()
  publicationId.value = 'book'
  vi.restoreAllMocks()
})

test('the reader checks once whether another device has a newer reading position, and opens it', async () => {
  const { reportStable, emitStable, open, loadReadingPosition } = await openText()
  await reportStable()
  await expect
    .poll(() => open.mock.lastCall?.[2])
    .toEqual({ paragraphId: 'para_90', requiredLocator: '90.4.9' })
  await reportStable()
  expect(loadReadingPosition).toHaveBeenCalledOnce()
  expect(emitStable).toHaveBeenCalledTimes(2)
})

test('a position from another device does not move a book that the user has opened since then', async () => {
  const { reportStable, open, loadReadingPosition } = await openText()
  const stableText = reportStable()
  await expect.poll(() => loadReadingPosition.mock.calls).toHaveLength(1)
  publicationId.value = 'next book'
  await stableText
  expect(open).not.toHaveBeenCalled()
})

test.each([{ isGuest: true }, { isOnline: false }, { isCompilation: true }])(
  'with %o, the reader does not check whether another device has a newer reading position',
  async (options) => {
    const { reportStable, loadReadingPosition } = await openText(options)
    await reportStable()
    expect(loadReadingPosition).not.toHaveBeenCalled()
  },
)

test('notes and bookmarks are loaded once, and again after an update of the text', async () => {
  const load = vi.spyOn(PublicationLogicService, 'loadUserMaterials').mockResolvedValue()
  const { reportStable } = await openText({ isGuest: true })
  await reportStable()
  await reportStable()
  expect(load).toHaveBeenCalledOnce()
  reloadRequest.value = {}
  await nextTick()
  await reportStable()
  expect(load).toHaveBeenCalledTimes(2)
})
