import type { AppMode } from '@/core/constants/application/AppModes'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import type { MessageTable } from '@/i18n/MessageTable'

// The cache is stored like a `SettingGroup`: with the name of the group twice in the key, and once in `$groupName`. The
// key does not contain the edition, because each deployment has only one.
const getGroupName = (mode: AppMode): string => `languages-${mode}`
const getStorageKey = (mode: AppMode): string => `${getGroupName(mode)}_${getGroupName(mode)}`

/** Returns undefined if the cached messages of this mode are in another language. */
export const readCachedMessages = (lang: string, mode: AppMode): MessageTable | undefined =>
  LocalStorageJson.get<Record<string, MessageTable>>(getStorageKey(mode))?.[lang]

/** Replaces the cached messages of this mode. Only one language is cached for each mode. */
export const writeCachedMessages = (lang: string, mode: AppMode, messages: MessageTable): void =>
  LocalStorageJson.set(getStorageKey(mode), { [lang]: messages, $groupName: getGroupName(mode) })
