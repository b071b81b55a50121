import type { ReadStore } from '@/core/readerStore'
import { isWindowShort } from '@/reader/selection/menu/isWindowShort'
import type { MenuOpenContext } from '@/reader/selection/menu/MenuOpenContext'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

type Getters = ReadStore['getters']

/** What decides on an entry of the menu: how it was when the selection ended, and how the stores are now. */
export interface MenuState extends MenuOpenContext {
  locator: InTextRangeLocator
  /** The one annotation of exactly the selected words. */
  annotation: ReturnType<Getters['AnnotationsStore/getAnnotationFullSelectedByLocator']>
  hasCategories: boolean
  settings: Getters['ReadingSettingsStore/getReadingSettingsView']
  isOnline: boolean
  isWindowShort: boolean
  /** The words, when they lie in one paragraph, and their language. */
  text: string
  language: string
}

export function getMenuState(
  { getters }: ReadStore,
  context: MenuOpenContext,
  locator: InTextRangeLocator,
): MenuState {
  const bookId = getters['OpenParameterStore/getPublicationId']
  return {
    ...context,
    locator,
    annotation: getters['AnnotationsStore/getAnnotationFullSelectedByLocator'](locator, bookId),
    hasCategories: getters['CategoriesStore/isCategoriesExist'],
    settings: getters['ReadingSettingsStore/getReadingSettingsView'],
    isOnline: getters['ContextStore/isOnline'],
    isWindowShort: isWindowShort(),
    text: context.isMultipleParaSelected ? '' : getters['BookStore/getTextByRangeLocator'](locator),
    language: getters['BookStore/getParaLanguage'](locator.startLocator.prefixedParagraphId) ?? '',
  }
}
