import { escapeText, type SafeMarkup } from '@/core/SafeMarkup'
import { fillPlaceholders, type PlaceholderValue } from '@/i18n/fillPlaceholders'
import { localize, type MessageParams } from '@/i18n/LocalizationService'

/**
 * Returns the text of a message as safe markup. For `v-html`, use this and not `localize`.
 * `placeholders` contains the values for words in angle brackets, such as `<termsOfUse>`.
 */
export function localizeMarkup(
  key: string,
  params: MessageParams = {},
  placeholders: Record<string, PlaceholderValue> = {},
): SafeMarkup {
  const escaped = Object.entries(params).map(([name, value]) => [name, escapeText(String(value ?? ''))])
  return fillPlaceholders(localize(key, Object.fromEntries(escaped)), placeholders)
}
