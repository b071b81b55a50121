import { createI18n, type MessageContext } from 'vue-i18n'
import { DefaultMessages } from '@/i18n/DefaultMessages'
import type { MessageTable } from '@/i18n/MessageTable'
import { resolveMessage } from '@/i18n/resolveMessage'

/** Holds the texts of all languages used so far. It starts in English, which also fills every gap. */
export const createTranslationRuntime = () =>
  createI18n({
    legacy: false,
    locale: 'en',
    fallbackLocale: 'en',
    missingWarn: false,
    fallbackWarn: false,
    // A copy, since later tables are merged into it.
    messages: { en: { ...DefaultMessages } } as Record<string, MessageTable>,
    messageResolver: (table, key) => resolveMessage(table as MessageTable, key),
    messageCompiler: (text) =>
      typeof text === 'string'
        ? ({ named }: MessageContext) =>
            text.replace(/\{(\w+)\}/g, (all, name: string) => String(named(name) ?? all))
        : () => '',
  }).global

export type TranslationRuntime = ReturnType<typeof createTranslationRuntime>
