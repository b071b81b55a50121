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

/** A student with what he has read day by day. */
export interface ParticipantProgress extends ClassMember {
  progress: object[]
  exercises: object
  actions: object[]
}

/** What is known of a study course. */
export interface StudyClassData {
  classProperties: Partial<StudyClassDocument>
  teachers: Teacher[]
  /** Of whoever reads this. */
  userRole: typeof TEACHER | ''
  course: PublicationRecord[]
  participants: ParticipantProgress[]
  name: string
  description: string
}

const TEACHER = 'Teacher'

/** The documents name people by nothing but the owner of their documents. */
const describeMember = (userId: string): ClassMember => ({ userId, email: '', name: '', photo: '' })

export function createStudyClassData(
  document: Partial<StudyClassDocument> = {},
  publication: PublicationRecord | null = null,
  owner = '',
): StudyClassData {
  const { teachers = {}, students = {}, name = '', description = '' } = document
  return {
    classProperties: document,
    teachers: Object.keys(teachers).map((id) => ({ ...describeMember(id), role: TEACHER })),
    userRole: Object.hasOwn(teachers, owner) ? TEACHER : '',
    course: publication ? [publication] : [],
    participants: Object.keys(students).map((id) => ({
      ...describeMember(id),
      progress: [],
      exercises: {},
      actions: [],
    })),
    name,
    description,
  }
}
