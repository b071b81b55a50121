import type { PublicationRecord } from '@/library/records/PublicationRecord'

/**
 * Returns a function that computes the value only once for each record. This is possible because records never change.
 */
export function memoizeByRecord<Value>(
  compute: (record: PublicationRecord) => Value,
): (record: PublicationRecord) => Value {
  const values = new WeakMap<PublicationRecord, Value>()
  return (record) => {
    const cachedValue = values.get(record)
    if (cachedValue !== undefined) return cachedValue
    const value = compute(record)
    values.set(record, value)
    return value
  }
}
