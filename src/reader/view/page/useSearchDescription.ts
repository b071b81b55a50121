import { computed, shallowRef, watch, type ShallowRef } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { CoverSizes } from '@/core/constants/files/CoverSizes'
import { type AppStore, useAppStore } from '@/core/readerStore'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import type { PublicationMeta } from '@/library/records/PublicationMeta'
import { createStructuredData } from '@/reader/view/page/createStructuredData'

type SearchDescription = Awaited<ReturnType<typeof loadDescription>>

async function loadDescription(store: AppStore, meta: PublicationMeta) {
  const [head, imageUrl] = await Promise.all([
    store.dispatch('ContextStore/getBookPageHeadInfo', { fileName: meta.id, ...meta }),
    'cover' in meta
      ? AssetsManager.buildBookCoverPath(meta.id, meta.cover, CoverSizes.LARGE, AssetSources.REMOTE)
      : '',
  ])
  return { head, structuredData: createStructuredData(store, meta, imageUrl) }
}

/**
 * Returns what search engines read about the open publication: its head tags and structured data. Users do not need
 * them, so they are loaded only after the text is shown.
 */
export function useSearchDescription(): ShallowRef<SearchDescription | undefined> {
  const store = useAppStore()
  const { getters } = store
  const description = shallowRef<SearchDescription>()
  const beginLoad = createRequestTracker()

  const shownPublication = computed(() => {
    const isTextShown = getters['ContextStore/getIsPresentPublicationMounted']
    const publicationId = getters['OpenParameterStore/getPublicationId']
    return isTextShown ? getters['PublicationStore/getMeta'](publicationId) : undefined
  })

  async function updateDescription(meta: PublicationMeta): Promise<void> {
    const isNewest = beginLoad()
    const newDescription = await loadDescription(store, meta)
    if (isNewest()) description.value = newDescription
  }

  watch(
    shownPublication,
    (meta) => {
      if (meta) void updateDescription(meta)
    },
    { immediate: true },
  )
  return description
}
