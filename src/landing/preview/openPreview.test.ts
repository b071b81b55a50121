import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { cancelPreviewOpening, openPreview } from '@/landing/preview/openPreview'

test('a preview does not count as reading the book, and does not open after the user has left the page', async () => {
  const buildOpenParameters = vi.fn(async () => ({ publicationId: 'fox' }) as never)
  const readMeta = vi.fn(async () => undefined)
  const setIsApplyAllParams = vi.fn()
  const ignore = async () => undefined
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        getPreviewConfig: () => ({ enabled: true, slug: 'fox' }) as never,
        getPreviewRange: () => () => ({}) as never,
        isOnline: () => true,
      },
    },
    LibraryStore: { getters: { getPublicationBySlugWithFallbackById: () => () => ({}) as never } },
    OpenParameterStore: { actions: { buildOpenParameters, destroyOpenParams: ignore } },
    PublicationStore: {
      mutations: { setIsApplyAllParams },
      actions: {
        destroyPublicationState: ignore,
        setBookPreviewScrollStrategy: ignore,
        readMeta: readMeta as never,
      },
    },
    ReadingSettingsStore: {
      mutations: { setScrollingMode: () => undefined },
      actions: { initDefaultPublicationSettings: ignore },
    },
  })
  const open = () => openPreview(store, async () => store)
  expect(await open()).toBe('open')
  // The reader does not save the position in a preview.
  expect(buildOpenParameters).toHaveBeenCalledWith(
    expect.anything(),
    expect.objectContaining({ previewMode: true }),
  )
  expect(setIsApplyAllParams.mock.lastCall?.[1]).toBe(true)

  readMeta.mockImplementationOnce(async () => void cancelPreviewOpening())
  expect(await open()).toBeUndefined()
  expect(setIsApplyAllParams.mock.lastCall?.[1]).toBe(false)
})
