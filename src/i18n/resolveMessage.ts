import type { Message, MessageTable, FaqSections } from '@/i18n/MessageTable'

/**
 * Finds the message of a key. The dots are part of the key. Only if no message has this key, the part before the first
 * dot can name a record that contains the rest: "FAQ.qor" is the entry "qor" of "FAQ".
 */
export function resolveMessage(table: MessageTable, key: string): Message | FaqSections | null {
  const message = table[key]
  if (message !== undefined) return message
  const [recordKey = ''] = key.split('.', 1)
  const record = table[recordKey]
  return typeof record === 'object' ? (record[key.slice(recordKey.length + 1)] ?? null) : null
}
