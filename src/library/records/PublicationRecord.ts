import { markRaw } from 'vue'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import type { PublicationFields, RawPublication } from '@/library/records/PublicationFields'

class FieldRecord {
  constructor(
    readonly id: string,
    readonly type: PublicationType,
  ) {}

  /** A copy with other values; a record itself never changes, so that a screen sees every change. */
  with(changes: Partial<PublicationFields>): this {
    return Object.assign(Object.create(Object.getPrototypeOf(this) as object), this, changes)
  }

  /** The plain form for requests and for the tables on the device. */
  toParsedJson(this: PublicationFields): RawPublication {
    const { bookCategory: _derived, ...fields } = this
    return fields
  }

  /** A text, so `JSON.stringify` of a record encodes twice. */
  toJSON(this: FieldRecord & PublicationFields): string {
    return JSON.stringify(this.toParsedJson())
  }
}

// Watching thousands of records in depth costs far more than drawing them.
markRaw(FieldRecord.prototype)

/** The base of all catalogue records. */
export const PublicationRecord = FieldRecord as new (
  id: string,
  type: PublicationType,
) => FieldRecord & PublicationFields
export type PublicationRecord = InstanceType<typeof PublicationRecord>
