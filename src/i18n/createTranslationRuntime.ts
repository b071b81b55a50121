import { ref, shallowReactive, type Ref } from 'vue'
import { DefaultMessages } from '@/i18n/DefaultMessages'
import type { MessageTable } from '@/i18n/MessageTable'
import { resolveMessage } from '@/i18n/resolveMessage'

export interface TranslationRuntime {
  language: Ref<string>
  /** In the language in force, else in English. */
  find(key: string): ReturnType<typeof resolveMessage>
  /** The text of a key with its parameters filled in; the key itself where there is none. */
  translate(key: string, params: Record<string, unknown>): string
  getTable(lang: string): MessageTable
  addMessages(lang: string, messages: MessageTable): void
}

const FALLBACK = 'en'

/** Holds the texts of all languages used so far. It starts in English, which also fills every gap. */
export function createTranslationRuntime(): TranslationRuntime {
  const language = ref(FALLBACK)
  const tables = shallowReactive(new Map([[FALLBACK, DefaultMessages]]))
  const getTable = (lang: string): MessageTable => tables.get(lang) ?? {}
  const find: TranslationRuntime['find'] = (key) =>
    resolveMessage(getTable(language.value), key) ?? resolveMessage(getTable(FALLBACK), key)
  return {
    language,
    find,
    translate(key, params) {
      const text = find(key)
      if (typeof text !== 'string') return key
      return text.replace(/\{(\w+)\}/g, (all, name: string) => String(params[name] ?? all))
    },
    getTable,
    addMessages(lang, messages) {
      tables.set(lang, { ...getTable(lang), ...messages })
    },
  }
}
