import { useHead } from '@unhead/vue'
import { createHead } from '@unhead/vue/client'
import { computed, onBeforeUnmount, watchEffect } from 'vue'
import { useAppStore } from '@/core/store'
import type { ReaderPageData } from '@/reader/view/page/loadReaderPage'
import { createStructuredData } from '@/reader/view/page/createStructuredData'

const documentHead = createHead()

/** What the document says of the open publication, and the classes that its sheets go by. */
export function useReaderHead(
  page: Readonly<Pick<ReaderPageData, 'head' | 'bookMeta' | 'bookImageUrl'>>,
): void {
  const { getters } = useAppStore()
  const bodyClasses = computed(() => {
    const publicationId = getters['OpenParameterStore/getPublicationId']
    const { themeName = '' } = getters['ReadingSettingsStore/getReadingSettingsView']
    return [
      ...getters['PublicationStore/getPublicationStyleClassName'](publicationId),
      getters['ContextStore/getIsProgressbarCompact'] ? '' : 'expanded-progressbar',
      themeName,
    ].filter(Boolean)
  })
  const structuredData = createStructuredData({ getters }, page.bookMeta, page.bookImageUrl)
  useHead(
    () => ({
      title: page.head.title || document.title,
      meta: page.head.meta.map(({ hid: key, name, property, content }) =>
        name ? { key, name, content } : { key, property: property ?? '', content },
      ),
      link: page.head.link.map(({ hid, ...tag }) => ({ key: hid, ...tag })),
      bodyAttrs: { class: bodyClasses.value },
      script: structuredData
        ? [
            {
              type: 'application/ld+json' as const,
              // The text of a script ends at the first "</".
              innerHTML: JSON.stringify(structuredData).replaceAll('<', '\\u003c'),
            },
          ]
        : [],
    }),
    { head: documentHead },
  )

  watchEffect(() => {
    const language = getters['PublicationStore/getBookLanguage']
    if (language) document.documentElement.lang = language
  })
  onBeforeUnmount(() => (document.documentElement.lang = getters['ContextStore/getSystemLanguage']))
}
