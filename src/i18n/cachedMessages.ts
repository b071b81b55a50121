import type { AppMode } from '@/core/constants/application/AppModes'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import type { MessageTable } from '@/i18n/MessageTable'

const nameOf = (mode: AppMode): string => `languages-${mode}`
const keyOf = (mode: AppMode): string => `${nameOf(mode)}_${nameOf(mode)}`

/** The texts last used in this mode, if they were in this language. */
export const readCachedMessages = (lang: string, mode: AppMode): MessageTable | undefined =>
  LocalStorageJson.get<Record<string, MessageTable>>(keyOf(mode))?.[lang]

/** Keeps one language for each mode. */
export const writeCachedMessages = (lang: string, mode: AppMode, messages: MessageTable): void =>
  LocalStorageJson.set(keyOf(mode), { [lang]: messages, $groupName: nameOf(mode) })
