import { createI18n, type MessageContext } from 'vue-i18n'
import { DefaultMessages } from '@/i18n/DefaultMessages'
import type { MessageTable } from '@/i18n/MessageTable'
import { resolveMessage } from '@/i18n/resolveMessage'

/**
 * Creates the vue-i18n instance. It holds the messages of all languages that were used so far, and shows the English
 * text where a translation is missing.
 */
export const createTranslationRuntime = () =>
  createI18n({
    legacy: false,
    locale: 'en',
    fallbackLocale: 'en',
    missingWarn: false,
    fallbackWarn: false,
    // A copy, because vue-i18n adds later messages to this object.
    messages: { en: { ...DefaultMessages } } as Record<string, MessageTable>,
    messageResolver: (table, key) => resolveMessage(table as MessageTable, key),
    // Only replaces placeholders such as "{count}". The standard compiler would also interpret "@" and "|", which occur
    // in our messages as ordinary characters.
    messageCompiler: (text) =>
      typeof text === 'string'
        ? ({ named }: MessageContext) =>
            text.replace(/\{(\w+)\}/g, (all, name: string) => String(named(name) ?? all))
        : () => '',
  }).global

export type TranslationRuntime = ReturnType<typeof createTranslationRuntime>
