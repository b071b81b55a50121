import type { ReadStore } from '@/core/readerStore'
import { isWindowShort } from '@/reader/selection/menu/isWindowShort'
import type { MenuOpenContext } from '@/reader/selection/menu/MenuOpenContext'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

type Getters = ReadStore['getters']

/** Determines which entries the selection menu shows and enables. */
export interface MenuState extends MenuOpenContext {
  locator: InTextRangeLocator
  /** The annotation of exactly the selected text. Null if there is none, or more than one. */
  annotation: ReturnType<Getters['AnnotationsStore/getAnnotationFullSelectedByLocator']>
  /** Whether the categories of annotations have loaded. No annotation can be saved before that. */
  hasCategories: boolean
  settings: Getters['ReadingSettingsStore/getReadingSettingsView']
  /** The current state. `isOffline` stays as it was when the menu opened. */
  isOnline: boolean
  isWindowShort: boolean
  /** The selected text, or an empty string if it is in several paragraphs. */
  text: string
  /** The language of the first selected paragraph. */
  language: string
}

export function createMenuState(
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
