import type { PublicationType } from '@/core/constants/publications/PublicationTypes'

/** From a publication type to its table on the device, which is also its catalogue in the store. */
export const PublicationTableNames = {
  Book: 'books',
  SuggestedBook: 'suggestedBooks',
  Collection: 'books',
  StudyGuide: 'studyGuides',
  StudyCourse: 'syllabuses',
  LibrarySet: 'libraryset',
  StudyClass: 'studyCourses',
  RELATED_STUDYGUIDES: 'relatedStudyGuides',
  Compilation: 'compilations',
} as const

/** The publication types that the catalogue holds. */
export type CataloguedType = Exclude<keyof typeof PublicationTableNames, 'RELATED_STUDYGUIDES'>
export type PublicationTableName = (typeof PublicationTableNames)[keyof typeof PublicationTableNames]
export type CatalogueName = Exclude<PublicationTableName, 'relatedStudyGuides'>

export const isCataloguedType = (type?: PublicationType): type is CataloguedType =>
  type !== undefined && Object.hasOwn(PublicationTableNames, type)
