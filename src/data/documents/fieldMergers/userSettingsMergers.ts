import { mapValues } from 'es-toolkit'
import { createMapMerger, toMap, type FieldMerger } from '@/data/documents/fieldMergers/FieldMerger'
import { mergeMaps } from '@/data/documents/mergeLists'
import type { UserSettingsDocument } from '@/data/documents/UserDocuments'

type TimedSettings = Record<string, { value: unknown; time?: number }>

/**
 * Chooses the newer value for each single setting, so that a change of one setting does not undo a change of another.
 */
const mergeUserSettings: FieldMerger = (mine, other, isOtherLater, documents) => {
  // Adds to each value the time of its last change, by which `mergeMaps` chooses.
  const [timed = {}, otherTimed = {}] = [mine, other].map((groups, index) => {
    const { settingTimes } = documents[index] as UserSettingsDocument
    return mapValues(toMap<Record<string, unknown>>(groups), (settings, group): TimedSettings =>
      mapValues(settings, (value, key) => ({ value, time: settingTimes?.[group]?.[key] })),
    )
  })
  const mergeGroup = (group: TimedSettings, otherGroup: TimedSettings): TimedSettings =>
    mergeMaps({ getTime: ({ time }) => time }, group, otherGroup, isOtherLater)
  const merged = mergeMaps({ merge: mergeGroup }, timed, otherTimed, isOtherLater)
  return mapValues(merged, (settings) => mapValues(settings, ({ value }) => value))
}

const mergeSettingTimes = createMapMerger<Record<string, number>>({
  merge: (mine, other) => mergeMaps({ merge: Math.max }, mine, other, undefined),
})

export const userSettingsMergers: Record<string, FieldMerger> = {
  userSettings: mergeUserSettings,
  settingTimes: mergeSettingTimes,
}
