import { escapeText } from '@/core/SafeMarkup'
import { fillMarkup, type MarkupWord } from '@/i18n/fillMarkup'
import { localize, type MessageParams } from '@/i18n/LocalizationService'

/**
 * The text of a key as safe markup, the only message text for `v-html`.
 * @param words what stands for the words in angle brackets, each at its first place
 */
export function localizeMarkup(
  key: string,
  params: MessageParams = {},
  words: Record<string, MarkupWord> = {},
): string {
  const escaped = Object.entries(params).map(([name, value]) => [name, escapeText(String(value ?? ''))])
  return fillMarkup(localize(key, Object.fromEntries(escaped)), words)
}
