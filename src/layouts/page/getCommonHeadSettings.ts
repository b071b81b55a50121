import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { AppConstants } from '@/core/constants/AppConstants'
import type { ReadStore } from '@/core/store'
import { getDirection } from '@/core/utilities/writingDirection'

/** Returns the classes of the `<body>` element for the edition, the mode and the platform. */
export const getCommonPageClasses = (store: ReadStore): string[] => [
  ...store.getters['ContextStore/getBrandClass'].split(' '),
  ...store.getters['ContextStore/getPlatformBodyClassList'],
]

/** Returns the head settings that all pages share. A page can add to them, or replace some of them. */
export function getCommonHeadSettings(store: ReadStore, routeName: string) {
  const { getters } = store
  const { hid, ...link } = getters['ContextStore/getPageCanonicalLinkSetting'](routeName)
  const lang = getters['ContextStore/getSystemLanguage']
  return {
    meta: [{ key: 'description', name: 'description', content: BuiltInConfiguration.description }],
    link: [{ key: hid, ...link }],
    htmlAttrs: {
      lang,
      class: [
        ...getters['ContextStore/getPlatformHtmlClassList'],
        // Lets the document itself scroll, instead of an element in the page.
        AppConstants.MANAGE_PUBLICATION_SCROLL_CLASS,
      ],
    },
    bodyAttrs: { class: getCommonPageClasses(store), dir: getDirection(lang) },
  }
}
