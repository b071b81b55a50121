import dayjs from 'dayjs'
import { shallowRef } from 'vue'

/** English is built into dayjs. */
const localeImports: Record<string, () => Promise<unknown>> = {
  ar: () => import('dayjs/locale/ar'),
  de: () => import('dayjs/locale/de'),
  es: () => import('dayjs/locale/es'),
  fa: () => import('dayjs/locale/fa'),
  fr: () => import('dayjs/locale/fr'),
  it: () => import('dayjs/locale/it'),
  pt: () => import('dayjs/locale/pt'),
  ru: () => import('dayjs/locale/ru'),
}

const currentLanguage = shallowRef('en')

/** The language of all dates that the application shows. */
export const dateLocale = {
  /** When the language changes, Vue updates everything that has called this. */
  get: (): string => currentLanguage.value,
  /** Loads the names of days and months. Call this before `set`. */
  async load(language: string): Promise<void> {
    await localeImports[language]?.()
  },
  set(language: string): void {
    dayjs.locale(language || 'en')
    currentLanguage.value = language || 'en'
  },
}
