import type { StudyClassDocument } from '@/data/documents/UserDocuments'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

interface ClassMember {
  userId: string
  email: string
  name: string
  photo: string
}

export interface Teacher extends ClassMember {
  role: typeof TEACHER
}

/** A student and what they have read and done. The documents do not contain this, so the lists are empty. */
export interface ParticipantProgress extends ClassMember {
  progress: object[]
  exercises: object
  actions: object[]
}

/** A study class with its members and its book. */
export interface StudyClassData {
  classProperties: Partial<StudyClassDocument>
  teachers: Teacher[]
  /** The role of the current user. Empty for students. */
  userRole: typeof TEACHER | ''
  /** A list with the publication that the class reads. Empty if the library does not contain it. */
  course: PublicationRecord[]
  participants: ParticipantProgress[]
  name: string
  description: string
}

const TEACHER = 'Teacher'

/** The documents contain only the ids of the members. */
const createMember = (userId: string): ClassMember => ({ userId, email: '', name: '', photo: '' })

export function createStudyClassData(
  document: Partial<StudyClassDocument> = {},
  publication: PublicationRecord | null = null,
  userId = '',
): StudyClassData {
  const { teachers = {}, students = {}, name = '', description = '' } = document
  return {
    classProperties: document,
    teachers: Object.keys(teachers).map((id) => ({ ...createMember(id), role: TEACHER })),
    userRole: Object.hasOwn(teachers, userId) ? TEACHER : '',
    course: publication ? [publication] : [],
    participants: Object.keys(students).map((id) => ({
      ...createMember(id),
      progress: [],
      exercises: {},
      actions: [],
    })),
    name,
    description,
  }
}
