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
let wantedLanguage = defaultLanguage
let questions: Promise<boolean> | undefined
let english: Promise<void> | undefined

/** Marks a key in a constant table: it is translated where the text is shown. */
export const translationKey = (key: string): string => key

/** The text of a key in the interface language, to be shown as text. */
export const localize = (key: string, params: MessageParams = {}): string => runtime?.t(key, params) ?? key

/** Brings texts in; their language is shown only while nobody has asked for another one since. */
function apply(lang: string, messages: MessageTable): void {
  runtime?.mergeLocaleMessage(lang, messages)
  if (!runtime || lang !== wantedLanguage) return
  runtime.locale.value = lang
  document.cookie = `i18n_redirected=${lang}; Path=/;`
}

async function refresh(lang: string, brand: Brand | '', mode: AppMode, applied: MessageTable): Promise<void> {
  const { messages, isComplete } = await loadMessages(lang, brand, mode)
  // English stands in for what is missing, also with the words of this edition and mode.
  if (lang !== defaultLanguage) {
    const own = await loadMessages(defaultLanguage, brand, mode)
    runtime?.mergeLocaleMessage(defaultLanguage, own.messages)
  }
  // What was kept the last time is better than half a table.
  if (!isComplete) return
  if (Object.entries(messages).some(([key, text]) => !isEqual(text, applied[key]))) apply(lang, messages)
  // The device keeps one language: the one that the next start begins with.
  if (lang === wantedLanguage) writeCachedMessages(lang, mode, messages)
}

/** The texts to begin with; fails when there are none, kept or fetched. */
async function findMessages(lang: string, brand: Brand | '', mode: AppMode): Promise<MessageTable> {
  const kept = lang === defaultLanguage ? undefined : readCachedMessages(lang, mode)
  if (kept) return kept
  const { messages, isComplete } = await loadMessages(lang, brand, mode)
  if (!isComplete && !Object.keys(messages).length) throw new Error(`No texts in "${lang}"`)
  return messages
}

/** Ready as soon as the texts are shown; those kept from the last time are renewed in the background. */
async function changeLanguage(lang: string, brand: Brand | '', mode: AppMode): Promise<void> {
  wantedLanguage = lang
  const dates = dateLocale.load(lang).catch((error) => logger.warn(`No dates in "${lang}":`, error))
  const messages = await findMessages(lang, brand, mode)
  await dates
  apply(lang, messages)
  refresh(lang, brand, mode, messages).catch((error) =>
    logger.warn(`Texts of "${lang}" were not renewed:`, error),
  )
}

/** What the translation layer of an edition and mode starts with. */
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

/** What the edition or the mode says again is there already, and stays. */
const addEnglishMessages = (messages: MessageTable): void =>
  runtime?.mergeLocaleMessage(defaultLanguage, {
    ...messages,
    ...runtime.getLocaleMessage(defaultLanguage),
  })

async function loadEnglish(): Promise<void> {
  try {
    addEnglishMessages(await loadMessageTable(`language.cmn.${defaultLanguage}`))
  } catch (error) {
    english = undefined
    throw error
  }
}

async function fetchQuestions(): Promise<boolean> {
  try {
    runtime?.mergeLocaleMessage(defaultLanguage, await loadMessageTable('language.questions.en'))
    return true
  } catch (error) {
    questions = undefined
    logger.warn('The questions were not loaded:', error)
    return false
  }
}

export const LocalizationService = {
  setContext(translationRuntime: TranslationRuntime): void {
    runtime = translationRuntime
    english = undefined
  },
  /** Ready when there are texts for more than the first screen; English ones fill the gaps of every language. */
  loadFullEnglish: (): Promise<void> => (english ??= loadEnglish()),
  localize,
  /** English texts of what is not on every screen; they fill the gaps of every language. */
  addEnglishMessages,
  /** Only one page shows them, in English. Gives whether they are there; after a failure the next call tries again. */
  loadFaq: (): Promise<boolean> => (questions ??= fetchQuestions()),
  /** The questions of an edition, section by section; none until they have been loaded. */
  getFaqSections: (brand: Brand): FaqSections => runtime?.tm(`FAQ.${brand}`) ?? {},
  changeLanguage,
  getDefaultSettings,
}
