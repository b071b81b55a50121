import { DefaultMessages } from '@/i18n/DefaultMessages'
import type { MessageTable } from '@/i18n/MessageTable'

const files = import.meta.glob<MessageTable>(
  [
    './messages/**/*.json',
    // The messages of the first screen. They are already part of the main script, as `DefaultMessages`.
    '!./messages/language.first.en.json',
    // Texts for emails, which the application does not show.
    '!./messages/language.srv.en.json',
  ],
  { import: 'default' },
)

/** Loads a message file. Returns an empty table if there is no such file, and rejects if the request fails. */
export async function loadMessageTable(name: string): Promise<MessageTable> {
  const table = (await files[`./messages/${name}.json`]?.()) ?? {}
  return name === 'language.cmn.en' ? { ...DefaultMessages, ...table } : table
}
