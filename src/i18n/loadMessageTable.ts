import { DefaultMessages } from '@/i18n/DefaultMessages'
import type { MessageTable } from '@/i18n/MessageTable'

const files = import.meta.glob<MessageTable>(
  ['./messages/**/*.json', '!./messages/language.first.en.json', '!./messages/language.srv.en.json'],
  { import: 'default' },
)

/** The table of this name, empty when there is none; fails when the file can't be fetched. */
export async function loadMessageTable(name: string): Promise<MessageTable> {
  const table = (await files[`./messages/${name}.json`]?.()) ?? {}
  return name === 'language.cmn.en' ? { ...DefaultMessages, ...table } : table
}
