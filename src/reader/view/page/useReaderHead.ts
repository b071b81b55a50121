import { computed, shallowRef, watch } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { CoverSizes } from '@/core/constants/files/CoverSizes'
import { getLogger } from '@/core/logging/Logger'
import { type AppStore, useAppStore } from '@/core/readerStore'
import { toHeadTags } from '@/layouts/page/toHeadTags'
import { toStructuredDataScript } from '@/layouts/page/toStructuredDataScript'
import { usePageHead } from '@/layouts/page/usePageHead'
import type { PublicationMeta } from '@/library/records/PublicationMeta'
import { createStructuredData } from '@/reader/view/page/createStructuredData'

const logger = getLogger('SlugPage')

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
 * Sets the title, meta tags and structured data of the page for the open publication, and the classes of `<html>` and
 * `<body>` on which the reader's styles depend.
 */
export function useReaderHead(): void {
  const store = useAppStore()
  const { getters } = store
  const description = shallowRef<Awaited<ReturnType<typeof loadDescription>>>()
  // This waits until the text is shown, because only search engines need the description.
  watch(
    () =>
      getters['ContextStore/getIsPresentPublicationMounted'] &&
      getters['PublicationStore/getMeta'](getters['OpenParameterStore/getPublicationId']),
    async (meta) => {
      if (meta) description.value = await loadDescription(store, meta)
    },
    { immediate: true },
  )
  const bodyClasses = computed(() => {
    const publicationId = getters['OpenParameterStore/getPublicationId']
    const { themeName } = getters['ReadingSettingsStore/getReadingSettingsView']
    return [
      ...getters['PublicationStore/getPublicationStyleClassName'](publicationId),
      getters['ContextStore/getIsProgressbarCompact'] ? '' : 'expanded-progressbar',
      // If no publication could be opened, there are no reading settings, but the stored theme still applies.
      themeName ?? getters['ReadingSettingsStore/getLocalStoredThemeName'](),
    ].filter(Boolean)
  })
  watch(bodyClasses, (classes) => logger.info('Add head classes', classes), { immediate: true })
  const emptyHead = getters['ContextStore/getBookPageEmptyHeadInfo']
  usePageHead(({ htmlAttrs, bodyAttrs }) => {
    const { head = emptyHead, structuredData } = description.value ?? {}
    return {
      title: head.title || document.title,
      ...toHeadTags(head),
      htmlAttrs: {
        lang: getters['PublicationStore/getBookLanguage'] || htmlAttrs.lang,
        class: getters['ContextStore/getPlatformHtmlClassList'],
      },
      bodyAttrs: { ...bodyAttrs, class: [...bodyAttrs.class, ...bodyClasses.value] },
      script: structuredData ? [toStructuredDataScript(structuredData)] : [],
    }
  })
}
