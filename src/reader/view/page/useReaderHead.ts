import { computed, watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/store'
import { usePageHead } from '@/layouts/page/usePageHead'
import type { ReaderPageData } from '@/reader/opening/loadReaderPage'
import { createStructuredData } from '@/reader/view/page/createStructuredData'

const logger = getLogger('SlugPage')

/** What the document says of the open publication, and the classes that its sheets go by. */
export function useReaderHead(
  page: Readonly<Pick<ReaderPageData, 'head' | 'bookMeta' | 'bookImageUrl'>>,
): void {
  const store = useAppStore()
  const { getters } = store
  const bodyClasses = computed(() => {
    const publicationId = getters['OpenParameterStore/getPublicationId']
    const { themeName } = getters['ReadingSettingsStore/getReadingSettingsView']
    return [
      ...getters['PublicationStore/getPublicationStyleClassName'](publicationId),
      getters['ContextStore/getIsProgressbarCompact'] ? '' : 'expanded-progressbar',
      // Also where no book could be opened, and so has no settings.
      themeName ?? getters['ReadingSettingsStore/getLocalStoredThemeName'](),
    ].filter(Boolean)
  })
  watch(bodyClasses, (classes) => logger.info('Add head classes', classes), { immediate: true })
  const structuredData = createStructuredData(store, page.bookMeta, page.bookImageUrl)
  usePageHead(({ htmlAttrs, bodyAttrs }) => ({
    title: page.head.title || document.title,
    meta: page.head.meta.map(({ hid: key, name, property, content }) =>
      name ? { key, name, content } : { key, property: property ?? '', content },
    ),
    link: page.head.link.map(({ hid, ...tag }) => ({ key: hid, ...tag })),
    htmlAttrs: { lang: getters['PublicationStore/getBookLanguage'] || htmlAttrs.lang },
    bodyAttrs: { ...bodyAttrs, class: [...bodyAttrs.class, ...bodyClasses.value] },
    script: structuredData
      ? [
          {
            type: 'application/ld+json' as const,
            // The text of a script ends at the first "</".
            innerHTML: JSON.stringify(structuredData).replaceAll('<', '\\u003c'),
          },
        ]
      : [],
  }))
}
