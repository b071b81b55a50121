import { getLogger } from '@/core/logging/Logger'
import type { AppStore, ReadStore } from '@/core/readerStore'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { hasStoreModule } from '@/core/store'
import type { TranslatorLanguage } from '@/dictionary/lookup/ExploreData'

/** The setting with the translation language: its group and its name. */
export const LANGUAGE_SETTING = ['TranslatorSettings', 'translationLanguage'] as const

// These functions are only used by `WikiStore`.
const logger = getLogger('WikiStore')

export const isTranslatorLanguage = (value: unknown): value is TranslatorLanguage => {
  const { language, name } = (value ?? {}) as Partial<TranslatorLanguage>
  return typeof language === 'string' && language !== '' && typeof name === 'string'
}

/** Returns the language of the open book, or "" if none has been opened yet. */
export const getBookLanguage = (store: ReadStore): string => store.getters['BookStore/getBookLanguage'] ?? ''

/** Returns English, or the language of the interface if the book is in English. Returns {} if neither is supported. */
export function findDefaultTranslationLanguage({ getters }: ReadStore): Partial<TranslatorLanguage> {
  const find = (code: string) =>
    getters['WikiStore/getSupportedLanguages'].find(({ language }) => language === code)
  const english = getBookLanguage({ getters }) === 'en' ? undefined : find('en')
  return english ?? find(getters['ContextStore/getSystemLanguage']) ?? {}
}

/** Returns the language that the user has saved or, if the book is in that language, the default one. */
export function getInitialTranslationLanguage(store: ReadStore): Partial<TranslatorLanguage> {
  const saved = UnifiedSettingService.getSetting(...LANGUAGE_SETTING)
  return isTranslatorLanguage(saved) && saved.language !== getBookLanguage(store)
    ? saved
    : findDefaultTranslationLanguage(store)
}

/** Returns the language of the paragraph in which the selection begins. Returns undefined if nothing is selected. */
export function getSelectionLanguage(store: AppStore): string | undefined {
  if (!hasStoreModule(store, 'MaterialsStore')) return undefined
  const paraId = store.getters['MaterialsStore/getSelectedLocator']?.startLocator.prefixedParagraphId
  if (!paraId) {
    logger.warn(`No paraId in translation: ${paraId}`)
    return undefined
  }
  return store.getters['BookStore/getParaLanguage'](paraId) || getBookLanguage(store)
}
