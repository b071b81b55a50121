import type { MessageTable } from '@/i18n/MessageTable'
import english from '@/i18n/messages/language.first.en.json'

/** The texts of the first screen in English, which are there before anything is loaded. */
export const DefaultMessages: MessageTable = english
