import { markRaw } from 'vue'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import type { PublicationFields, RawPublication } from '@/library/records/PublicationFields'

class BaseRecord {
  constructor(
    readonly id: string,
    readonly type: PublicationType,
  ) {}

  /**
   * Returns a copy with these changes. Vue does not observe the fields of a record, so a record is replaced, never
   * changed.
   */
  with(changes: Partial<PublicationFields>): this {
    return Object.assign(Object.create(Object.getPrototypeOf(this) as object), this, changes)
  }

  /** Returns a plain object for requests and for the tables on the device. It never contains `bookCategory`. */
  toParsedJson(this: PublicationFields): RawPublication {
    const { bookCategory: _bookCategory, ...fields } = this
    return fields
  }

  /** Returns a string, not an object. `JSON.stringify` of a record therefore encodes it twice. */
  toJSON(this: BaseRecord & PublicationFields): string {
    return JSON.stringify(this.toParsedJson())
  }
}

// Making thousands of records reactive would take much longer than rendering them.
markRaw(BaseRecord.prototype)

/**
 * The base class of all records in the catalogue. The type adds all fields that any of them can have, so that callers
 * can read a field without checking the class first.
 */
export const PublicationRecord = BaseRecord as new (
  id: string,
  type: PublicationType,
) => BaseRecord & PublicationFields
export type PublicationRecord = InstanceType<typeof PublicationRecord>
