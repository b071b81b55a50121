import { AppConstants } from '@/core/constants/AppConstants'
import type { Brand } from '@/core/constants/application/Brands'
import type { AppStore } from '@/core/readerStore'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** The part of the menu's state that is read once, at the end of the selection. The open menu ignores later changes. */
export interface MenuOpenContext {
  /** Whether the last selected paragraph is a heading. */
  isHeader: boolean
  isMultipleParaSelected: boolean
  /** Whether the selection has too many paragraphs for some actions, such as copying. */
  isMaxParaSelected: boolean
  /** Whether the last selected paragraph is narrated. */
  isElementVoiced: boolean
  hasAudio: boolean
  isCompilation: boolean
  /** Whether this is the application for readers, or the one for editors. */
  isReader: boolean
  isEditor: boolean
  isOffline: boolean
  isAdmin: boolean
  /** Whether the user has the rights of an editor, in either application. */
  isUserEditor: boolean
  isGuest: boolean
  isDesktop: boolean
  isDevice: boolean
  /** Whether the book can be opened in the external markup editor, to correct it. */
  hasYrnId: boolean
  brand: Brand | ''
}

export function createMenuOpenContext({ getters }: AppStore, range: InTextRangeLocator): MenuOpenContext {
  const { startLocator, endLocator } = range
  const publicationId = getters['OpenParameterStore/getPublicationId']
  const meta = getters['PublicationStore/getMeta'](publicationId)
  const client = getters['ContextStore/clientNodeContextGetter']
  const paragraph = ContentDomUtils.getParaByRangeLocator(range)
  const paragraphCount = endLocator._paragraphNumber - startLocator._paragraphNumber + 1
  return {
    isHeader: paragraph !== null && ContentDomUtils.isHeader(paragraph),
    isMultipleParaSelected: !startLocator.equalsByBasis(endLocator),
    isMaxParaSelected: paragraphCount > AppConstants.MAX_SELECTION_PARAS_NUMBER,
    isElementVoiced: getters['BookStore/isElementVoiced'](publicationId, endLocator.prefixedParagraphId),
    hasAudio: Boolean(meta?.audio),
    isCompilation: getters['PublicationStore/isCompilationOpen'],
    isReader: getters['ContextStore/isReaderApp'],
    isEditor: getters['ContextStore/isEditorApp'],
    isOffline: !getters['ContextStore/isOnline'],
    isAdmin: getters['UserStore/isUserAdmin'],
    isUserEditor: getters['UserStore/isUserEditor'],
    isGuest: getters['UserStore/isGuestUser'],
    isDesktop: client.platformType === 'Desktop',
    isDevice: client.isDevice,
    hasYrnId: Boolean(meta && 'yrnId' in meta && meta.yrnId),
    brand: getters['ContextStore/brand'],
  }
}
