import { pick, pickBy } from 'es-toolkit'

/** When each field of a record was last changed. Needed to merge changes of different fields from two devices. */
export type FieldTimes = Record<string, number>

interface TimedRecord {
  fieldTimes?: FieldTimes
}

export const addFieldTimes = (
  fieldTimes: FieldTimes | undefined,
  changedFields: readonly string[],
  time: number,
): FieldTimes => ({ ...fieldTimes, ...Object.fromEntries(changedFields.map((field) => [field, time])) })

/** Returns the chosen version of a record, with the fields that were changed later in the other version. */
export function mergeLaterFields<T extends TimedRecord>(chosen: T, other: T): T {
  const { fieldTimes } = chosen
  // Old versions of the application do not store these times. Then the chosen version is kept as a whole.
  if (!fieldTimes || !other.fieldTimes) return chosen
  const isChangedLater = (time: number, field: string): boolean => {
    if (time !== fieldTimes[field]) return time > (fieldTimes[field] ?? 0)
    // If the times are equal, compare the values: both devices must choose the same one.
    const key = field as keyof T
    return JSON.stringify([other[key]]) > JSON.stringify([chosen[key]])
  }
  const laterTimes = pickBy(other.fieldTimes, isChangedLater)
  const fields = Object.keys(laterTimes) as (keyof T)[]
  if (!fields.length) return chosen
  return { ...chosen, ...pick(other, fields), fieldTimes: { ...fieldTimes, ...laterTimes } }
}
