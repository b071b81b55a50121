import type { MessageTable } from '@/i18n/MessageTable'
import english from '@/i18n/messages/language.first.en.json'

/** The English texts of the first screen. They are part of the main script, so they don't have to be loaded. */
export const DefaultMessages: MessageTable = english
