import { computed, watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { type ReadStore, useAppStore } from '@/core/readerStore'
import { toHeadTags } from '@/layouts/page/toHeadTags'
import { toStructuredDataScript } from '@/layouts/page/toStructuredDataScript'
import { usePageHead } from '@/layouts/page/usePageHead'
import { useSearchDescription } from '@/reader/view/page/useSearchDescription'

const logger = getLogger('SlugPage')

/** Returns the classes of `<body>` on which the reader's styles depend. */
function getBodyClasses({ getters }: ReadStore): string[] {
  const publicationId = getters['OpenParameterStore/getPublicationId']
  const { themeName } = getters['ReadingSettingsStore/getReadingSettingsView']
  return [
    ...getters['PublicationStore/getPublicationStyleClassName'](publicationId),
    getters['ContextStore/getIsProgressbarCompact'] ? '' : 'expanded-progressbar',
    // If no publication could be opened, there are no reading settings, but the stored theme still applies.
    themeName ?? getters['ReadingSettingsStore/getLocalStoredThemeName'](),
  ].filter(Boolean)
}

/** Sets the head tags of the reader's page, the language of the text, and the classes of `<html>` and `<body>`. */
export function useReaderHead(): void {
  const store = useAppStore()
  const { getters } = store
  const description = useSearchDescription()
  const bodyClasses = computed(() => getBodyClasses(store))
  watch(bodyClasses, (classes) => logger.info('Add head classes', classes), { immediate: true })

  usePageHead(({ htmlAttrs, bodyAttrs }) => {
    const head = description.value?.head ?? getters['ContextStore/getBookPageEmptyHeadInfo']
    const structuredData = description.value?.structuredData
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
