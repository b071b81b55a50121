import dayjs from 'dayjs'

/** English is always there. */
const locales: Record<string, () => Promise<unknown>> = {
  ar: () => import('dayjs/locale/ar'),
  de: () => import('dayjs/locale/de'),
  es: () => import('dayjs/locale/es'),
  fa: () => import('dayjs/locale/fa'),
  fr: () => import('dayjs/locale/fr'),
  it: () => import('dayjs/locale/it'),
  pt: () => import('dayjs/locale/pt'),
  ru: () => import('dayjs/locale/ru'),
}

/** The language in which dates are written, everywhere. */
export const dateLocale = {
  /** Fetches the names of days and months, so that `set` can take them up. */
  async load(language: string): Promise<void> {
    await locales[language]?.()
  },
  set(language: string): void {
    dayjs.locale(language || 'en')
  },
}
