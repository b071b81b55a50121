/*
 * Copies the known fields of a raw study class into a record. Apart from the id, the type and the
 * covers, values are taken over unchecked, and lists and objects stay shared with the source.
 */
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'
import { parseCovers } from '@/library/records/parseCovers'

/** A schedule for reading, alone or in a group. */
export class StudyClassRecord extends PublicationRecord {
  constructor(source: RawPublication) {
    // Study classes have a `classId` instead of an `id`.
    super(source.classId ?? '', source.type ?? 'StudyClass')
    this.assetsSource = source.assetsSource
    this.allowDiscussions = source.allowDiscussions
    this.allowSkipBooks = source.allowSkipBooks
    // Must be kept besides the id: building a record from this one's fields reads `classId` and
    // ignores `id`.
    this.classId = source.classId
    this.classType = source.classType
    // A single unsafe file name discards all covers of the class.
    this.cover = parseCovers(source.cover)
    this.description = source.description
    this.expectedDailyWork = source.expectedDailyWork
    this.expectedDuration = source.expectedDuration
    this.items = source.items
    this.joinEndDate = source.joinEndDate
    this.modifiedAt = source.modifiedAt
    this.name = source.name
    this.publicationId = source.publicationId
    this.publicationType = source.publicationType
    this.registeredAt = source.registeredAt
    this.scheduledAt = source.scheduledAt
    this.status = source.status
    this.students = source.students
    this.studyWeekDays = source.studyWeekDays
    this.teachers = source.teachers
  }
}
