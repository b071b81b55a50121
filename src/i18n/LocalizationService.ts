import { isEqual } from 'es-toolkit'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import type { AppMode } from '@/core/constants/application/AppModes'
import type { Brand } from '@/core/constants/application/Brands'
import { getLogger } from '@/core/logging/Logger'
import { dateLocale } from '@/core/utilities/dateLocale'
import { readCachedMessages, writeCachedMessages } from '@/i18n/cachedMessages'
import { loadMessages } from '@/i18n/loadMessages'
import type { TranslationRuntime } from '@/i18n/createTranslationRuntime'
import { loadMessageTable } from '@/i18n/loadMessageTable'
import type { MessageTable, FaqSections } from '@/i18n/MessageTable'

export type MessageParams = Record<string, unknown>

const logger = getLogger('LocalizationService')
const { supportedLanguages, defaultLanguage } = BuiltInConfiguration

let runtime: TranslationRuntime | undefined
/** The language that was requested last. Its messages may still be loading. */
let requestedLanguage = defaultLanguage
let loadingFaq: Promise<boolean> | undefined
let loadingEnglish: Promise<void> | undefined

/** Marks a text as a message key. It is translated later, where it is shown. */
export const translationKey = (key: string): string => key

/** Returns the text of a message in the current language. For `v-html`, use `localizeMarkup`. */
export const localize = (key: string, params: MessageParams = {}): string => runtime?.t(key, params) ?? key

/** Adds messages, and shows their language unless another one was requested in the meantime. */
function applyMessages(lang: string, messages: MessageTable): void {
  runtime?.mergeLocaleMessage(lang, messages)
  if (!runtime || lang !== requestedLanguage) return
  runtime.locale.value = lang
  // The application itself does not read this cookie. It finds the language in its settings.
  document.cookie = `i18n_redirected=${lang}; Path=/;`
}

/**
 * Completes a change of the language in the background: replaces outdated messages from the cache, adds the English
 * messages of the edition and mode, and updates the cache. If the caller has just loaded the messages, the browser does
 * not request their files again.
 */
async function refreshMessages(
  lang: string,
  brand: Brand | '',
  mode: AppMode,
  shownMessages: MessageTable,
): Promise<void> {
  const { messages, isComplete } = await loadMessages(lang, brand, mode)
  // English replaces missing translations, so it needs the messages of this edition and mode, too. Unlike
  // `addEnglishMessages`, this replaces the general messages.
  if (lang !== defaultLanguage) {
    const english = await loadMessages(defaultLanguage, brand, mode)
    runtime?.mergeLocaleMessage(defaultLanguage, english.messages)
  }
  // The cached messages are better than an incomplete table.
  if (!isComplete) return
  const hasChanged = Object.entries(messages).some(([key, text]) => !isEqual(text, shownMessages[key]))
  if (hasChanged) applyMessages(lang, messages)
  // Only one language is cached. It must be the one that the application shows at the next start. English is cached
  // like the others, although `readOrLoadMessages` does not read it.
  if (lang === requestedLanguage) writeCachedMessages(lang, mode, messages)
}

/** Returns the cached messages. If there are none, loads them, and rejects if no file could be loaded. */
async function readOrLoadMessages(lang: string, brand: Brand | '', mode: AppMode): Promise<MessageTable> {
  // English needs no cache, because the main script contains the messages of the first screen.
  const cached = lang === defaultLanguage ? undefined : readCachedMessages(lang, mode)
  if (cached) return cached
  const { messages, isComplete } = await loadMessages(lang, brand, mode)
  if (!isComplete && !Object.keys(messages).length) throw new Error(`No texts in "${lang}"`)
  return messages
}

/** Resolves when the new language is shown. Cached messages are then refreshed in the background. */
async function changeLanguage(lang: string, brand: Brand | '', mode: AppMode): Promise<void> {
  requestedLanguage = lang
  const loadingDates = dateLocale
    .load(lang)
    .catch((error) => logger.warn(`The date texts in "${lang}" were not loaded:`, error))
  const messages = await readOrLoadMessages(lang, brand, mode)
  await loadingDates
  applyMessages(lang, messages)
  refreshMessages(lang, brand, mode, messages).catch((error) =>
    logger.warn(`The messages in "${lang}" were not refreshed:`, error),
  )
}

/**
 * Returns initial settings of the translations for an edition and mode. The application itself starts with those in
 * `createTranslationRuntime`.
 */
async function getDefaultSettings(brand: Brand | '', mode: AppMode) {
  const table = await loadMessageTable(`language.cmn.${defaultLanguage}`)
  const { messages } = await loadMessages(defaultLanguage, brand, mode)
  return {
    strategy: 'no_prefix',
    locales: supportedLanguages,
    defaultLocale: defaultLanguage,
    vueI18n: {
      locale: defaultLanguage,
      fallbackLocale: defaultLanguage,
      messages: { [defaultLanguage]: { ...table, ...messages } },
    },
  }
}

/** Adds English messages that are still missing. Existing ones can be those of the edition or mode, and stay. */
const addEnglishMessages = (messages: MessageTable): void =>
  runtime?.mergeLocaleMessage(defaultLanguage, {
    ...messages,
    ...runtime.getLocaleMessage(defaultLanguage),
  })

async function loadAllEnglishMessages(): Promise<void> {
  try {
    addEnglishMessages(await loadMessageTable(`language.cmn.${defaultLanguage}`))
  } catch (error) {
    loadingEnglish = undefined
    throw error
  }
}

async function loadFaq(): Promise<boolean> {
  try {
    runtime?.mergeLocaleMessage(defaultLanguage, await loadMessageTable('language.questions.en'))
    return true
  } catch (error) {
    loadingFaq = undefined
    logger.warn('The frequently asked questions were not loaded:', error)
    return false
  }
}

/**
 * The texts of the application. English needs three steps: the main script contains the messages of the first screen,
 * `loadAllEnglishMessages` adds the others, and `changeLanguage` replaces some with those of the edition and mode.
 */
export const LocalizationService = {
  setContext(translationRuntime: TranslationRuntime): void {
    runtime = translationRuntime
    // The new runtime contains only the messages of the first screen.
    loadingEnglish = undefined
    loadingFaq = undefined
  },
  /**
   * Loads the English messages that the first screen does not need. All languages use them for missing translations.
   */
  loadAllEnglishMessages: (): Promise<void> => (loadingEnglish ??= loadAllEnglishMessages()),
  localize,
  /** Adds English messages that only some pages need. All languages use them for missing translations. */
  addEnglishMessages,
  /** Loads the frequently asked questions, which exist only in English. Returns false if that fails. */
  loadFaq: (): Promise<boolean> => (loadingFaq ??= loadFaq()),
  /** Returns the frequently asked questions of an edition, or an empty record until `loadFaq` has loaded them. */
  getFaqSections: (brand: Brand): FaqSections => runtime?.tm(`FAQ.${brand}`) ?? {},
  changeLanguage,
  getDefaultSettings,
}
