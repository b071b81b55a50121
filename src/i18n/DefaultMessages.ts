import type { MessageTable } from '@/i18n/MessageTable'
import english from '@/i18n/messages/language.cmn.en.json'

/** The English texts, which are there before anything is loaded. */
export const DefaultMessages: MessageTable = english
