import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import { Brands, type Brand } from '@/core/constants/application/Brands'
import { getLogger } from '@/core/logging/Logger'
import { loadMessageTable } from '@/i18n/loadMessageTable'
import type { MessageTable } from '@/i18n/MessageTable'

const logger = getLogger('LocalizationService')

export interface LoadedMessages {
  messages: MessageTable
  /** False if a message file could not be loaded. */
  isComplete: boolean
}

/**
 * Loads the messages of a language. Those of the mode and the edition replace the general ones. For English, only these
 * are loaded, because `LocalizationService` loads the general messages.
 */
export async function loadMessages(lang: string, brand: Brand | '', mode: AppMode): Promise<LoadedMessages> {
  const names = lang === 'en' ? [] : [`language.cmn.${lang}`]
  if (mode === AppModes.EDITOR) names.push(`language.editor.${lang}`)
  if (brand === Brands.VORLA) names.push(`locales-vorla/custom.language.cmn.${lang}`)

  const tables = await Promise.allSettled(names.map(loadMessageTable))
  const failures = tables.filter((table) => table.status === 'rejected')
  failures.forEach(({ reason }) => logger.warn(`Texts of "${lang}" were not loaded: ${reason}`))
  return {
    messages: Object.assign({}, ...tables.map((table) => (table.status === 'fulfilled' ? table.value : {}))),
    isComplete: failures.length === 0,
  }
}
