import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { AppConstants } from '@/core/constants/AppConstants'
import type { ReadStore } from '@/core/store'
import { getDirection } from '@/core/utilities/writingDirection'

/** The edition, the mode and the platform, as the sheets know them. */
export const getCommonPageClasses = (store: ReadStore): string[] => [
  ...store.getters['ContextStore/getBrandClass'].split(' '),
  ...store.getters['ContextStore/getPlatformBodyClassList'],
]

/** What the document says of any page. A page adds to this record and puts its own in place of single fields. */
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
        AppConstants.MANAGE_PUBLICATION_SCROLL_CLASS,
      ],
    },
    bodyAttrs: { class: getCommonPageClasses(store), dir: getDirection(lang) },
  }
}
