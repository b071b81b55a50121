import type { PublicationType } from '@/core/constants/publications/PublicationTypes'

/**
 * The table on the device for each publication type. The store has a catalogue with the same name. Two names are easily
 * confused: the table "studyCourses" contains study classes, while the type "StudyCourse" means a syllabus.
 */
export const PublicationTableNames = {
  Book: 'books',
  SuggestedBook: 'suggestedBooks',
  Collection: 'books',
  StudyGuide: 'studyGuides',
  StudyCourse: 'syllabuses',
  LibrarySet: 'libraryset',
  StudyClass: 'studyCourses',
  /** Not a publication type. Its table has a single row with the study guides of all books. */
  RELATED_STUDYGUIDES: 'relatedStudyGuides',
  Compilation: 'compilations',
} as const

/** The publication types that the catalogue contains. */
export type CataloguedType = Exclude<keyof typeof PublicationTableNames, 'RELATED_STUDYGUIDES'>
export type PublicationTableName = (typeof PublicationTableNames)[keyof typeof PublicationTableNames]
export type CatalogueName = Exclude<PublicationTableName, 'relatedStudyGuides'>

export const isCataloguedType = (type?: PublicationType): type is CataloguedType =>
  type !== undefined && Object.hasOwn(PublicationTableNames, type)
