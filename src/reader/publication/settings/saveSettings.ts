import type { ReadingSettingKey } from '@/core/constants/reader/ReadingSettingKeys'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/readerStore'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { DisplayRules, ReadingSettingsState } from '@/reader/publication/settings/ReadingSettingsState'

type Store = ActionStore<ReadingSettingsState>

export interface SettingChange<T> {
  setting: T
  /** True for a setting that has just arrived from another device, so that it is not sent back. */
  skipSync?: boolean
}

export const READER_SETTINGS = 'ReaderSettings'

const logger = getLogger('ReadingSettingsStore')

interface SettingToSave {
  group?: string
  key: string
  value: unknown
  skipSync?: boolean
  /** The block of the settings panel that is hidden if the setting cannot be saved. */
  rule: keyof DisplayRules
  /** The name of the setting in the log. */
  name: string
}

function handleSaveError(store: Store, rule: keyof DisplayRules, name: string, error: unknown): void {
  logger.error(`Error while setting ${name}: ${error}`)
  store.commit('ReadingSettingsStore/changeDisplayBlockRule', { name: rule, isShown: false })
}

/** Saves a setting. If that fails, hides its block of the settings panel. */
export async function saveSetting(
  store: Store,
  { group = READER_SETTINGS, key, value, skipSync, rule, name }: SettingToSave,
): Promise<void> {
  try {
    await UnifiedSettingService.setSetting(group, key, value, skipSync)
  } catch (error) {
    handleSaveError(store, rule, name, error)
  }
}

export const saveFontSize = (store: Store): Promise<void> =>
  saveSetting(store, {
    key: 'fontSize',
    value: store.state.readingSettingsView.fontSize,
    rule: 'fontSize',
    name: 'font size',
  })

export const saveLineSpacing = (store: Store): Promise<void> =>
  saveSetting(store, {
    key: 'lineSpacing',
    value: store.state.readingSettingsView.lineSpacing,
    rule: 'lineSpacing',
    name: 'line spacing',
  })

/**
 * Saves a setting that is synced with the user's other devices. Unlike `saveSetting`, disables the control until the
 * setting is saved, and leaves it to the caller to handle a failure.
 */
export async function saveSyncedSetting(
  store: Store,
  key: ReadingSettingKey,
  { setting, skipSync }: SettingChange<unknown>,
  onFailure: (error: unknown) => void,
): Promise<void> {
  store.commit('ReadingSettingsStore/addUpdatingSettings', key)
  try {
    await UnifiedSettingService.setSetting(READER_SETTINGS, key, setting, skipSync)
  } catch (error) {
    onFailure(error)
  } finally {
    store.commit('ReadingSettingsStore/removeUpdatingSettings', key)
  }
}

/**
 * The settings of the dictionary. `setter` is the name of both the action and the mutation. `name` appears in the log.
 */
export const dictionarySettings = {
  dictionaryAutoOpen: { setter: 'setDictionaryAutoOpen', name: 'dictionaryAutoOpen' },
  googleTranslate: { setter: 'setGoogleTranslateMode', name: 'google translate' },
  dictionaryMode: { setter: 'setDictionaryMode', name: 'dictionaryMode' },
  wikiMode: { setter: 'setWikiMode', name: 'wikiMode' },
} as const

/** Creates the store action that changes a setting of the dictionary. */
export const createDictionarySettingAction =
  (key: keyof typeof dictionarySettings) =>
  async (store: Store, change: SettingChange<boolean>): Promise<void> => {
    store.commit(`ReadingSettingsStore/${dictionarySettings[key].setter}`, change.setting)
    await saveSyncedSetting(store, key, change, (error) =>
      handleSaveError(store, key, `${dictionarySettings[key].name} mode`, error),
    )
  }
