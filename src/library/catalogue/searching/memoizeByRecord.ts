import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** Computes something once for each record; records never change, so it stays right. */
export function memoizeByRecord<Value>(
  compute: (record: PublicationRecord) => Value,
): (record: PublicationRecord) => Value {
  const computed = new WeakMap<PublicationRecord, Value>()
  return (record) => {
    const known = computed.get(record)
    if (known !== undefined) return known
    const value = compute(record)
    computed.set(record, value)
    return value
  }
}
