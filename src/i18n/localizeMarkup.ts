import { escapeText } from '@/core/SafeMarkup'
import { fillPlaceholders, type PlaceholderValue } from '@/i18n/fillPlaceholders'
import { localize, type MessageParams } from '@/i18n/LocalizationService'

/**
 * The text of a key as safe markup, the only message text for `v-html`.
 * @param words what stands for the words in angle brackets, each at its first place
 */
export function localizeMarkup(
  key: string,
  params: MessageParams = {},
  words: Record<string, PlaceholderValue> = {},
): string {
  const escaped = Object.entries(params).map(([name, value]) => [name, escapeText(String(value ?? ''))])
  return fillPlaceholders(localize(key, Object.fromEntries(escaped)), words)
}
