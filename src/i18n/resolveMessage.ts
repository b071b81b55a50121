import type { Message, MessageTable, FaqSections } from '@/i18n/MessageTable'

/** A key is one name, dots included; what no key names is looked for inside the record that it begins with. */
export function resolveMessage(table: MessageTable, key: string): Message | FaqSections | null {
  const message = table[key]
  if (message !== undefined) return message
  const [family = ''] = key.split('.', 1)
  const record = table[family]
  return typeof record === 'object' ? (record[key.slice(family.length + 1)] ?? null) : null
}
