import type { PublicationFields } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'

/** A study class for display in a list. */
export class StudyClassView extends PublicationRecord {
  /** The number of students. */
  declare students: number
  readonly isSelfStudy: boolean
  // The records in the catalogue contain neither invitations nor progress, so these fields never change.
  readonly isInvited = false
  readonly remainingTime = 0
  readonly isCompleted = false

  constructor({ id, classId, name, students, description, type, classType }: PublicationFields) {
    super(id, type)
    this.classId = classId
    this.name = name
    this.teachers = []
    this.students = Array.isArray(students) ? students.length : 0
    this.description = description
    this.readingProgress = 0
    this.isSelfStudy = classType === 'Independent Study'
  }
}
