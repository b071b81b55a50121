import { pick, pickBy } from 'es-toolkit'

/** When each of a record's fields was last changed: two devices may change different ones apart from each other. */
export type FieldTimes = Record<string, number>

interface TimedRecord {
  fieldTimes?: FieldTimes
}

export const addFieldTimes = (
  known: FieldTimes | undefined,
  changed: readonly string[],
  time: number,
): FieldTimes => ({ ...known, ...Object.fromEntries(changed.map((field) => [field, time])) })

/** The record that stands, with what was changed later in the other one. */
export function mergeLaterFields<T extends TimedRecord>(standing: T, other: T): T {
  const { fieldTimes: times } = standing
  // Older versions note no times: what they have written stands as a whole.
  if (!times || !other.fieldTimes) return standing
  const isTheirs = (time: number, field: string): boolean => {
    if (time !== times[field]) return time > (times[field] ?? 0)
    // Both devices have to choose the same side.
    const key = field as keyof T
    return JSON.stringify([other[key]]) > JSON.stringify([standing[key]])
  }
  const later = pickBy(other.fieldTimes, isTheirs)
  const fields = Object.keys(later) as (keyof T)[]
  if (!fields.length) return standing
  return { ...standing, ...pick(other, fields), fieldTimes: { ...times, ...later } }
}
