import {
  PublicationStatuses,
  type PublicationStatus,
} from '@/core/constants/publications/PublicationStatuses'
import { estimateReadingTime } from '@/core/utilities/readingTime'
import { getPublishDate } from '@/library/records/getPublishDate'
import { getSelectionsCount } from '@/library/records/getSelectionsCount'
import { PublicationStatusLabels } from '@/library/details/PublicationStatusLabels'
import type { PublicationFields } from '@/library/records/PublicationFields'
import type { RelatedStudyGuide } from '@/library/records/RelatedStudyGuides'

type Publication = Partial<PublicationFields>

/** The library set that an administrator is editing. */
interface EditedSet {
  wordsCount?: number
  publications?: readonly unknown[]
}

interface SyllabusInformation {
  studyCourseItems?: unknown[]
  difficulty?: string
}

const { DRAFT, PUBLISHED } = PublicationStatuses
const { getPublicationStatusLabel, getPublicationStatusClass } = PublicationStatusLabels

/** The details that are the same for most types of publications. */
const createCommonDetails = (publication: Publication) => ({
  id: publication.id ?? '',
  audio: publication.audio,
  author: publication.author,
  authorList: publication.authorList,
  title: publication.name,
  // These two values are always the same at present.
  coverUrl: null as string | null,
  isAuthorInTitle: false,
  readingTime: publication.readingTime,
  category: publication.category,
  level: publication.level ?? '',
  description: publication.shortDescription || publication.description || '',
  difficulty: publication.difficulty ?? '',
})

const createStudyGuideSummary = (guide: RelatedStudyGuide, defaultStudyGuideId?: string) => {
  const { id, name, author, readingTime, exercises, notes, comments, publicationStatus = DRAFT } = guide
  return {
    id,
    name,
    author,
    readingTime,
    isDefault: id === defaultStudyGuideId,
    exercises: {
      numberEssays: exercises?.numberEssays,
      numberQuizzes: exercises?.numberQuizzes,
      // The study guide contains no separate number of flashcards, so the number of quizzes is used for both.
      flashcards: exercises?.numberQuizzes,
      notes: notes?.length ?? 0,
      comments: comments?.length ?? 0,
    },
    publicationStatusLabel: getPublicationStatusLabel(publicationStatus),
    statusClass: getPublicationStatusClass(publicationStatus),
    isDraft: publicationStatus === DRAFT,
  }
}

/**
 * Creates the details of each type of publication, for readers or editors. `LibraryStore/getPublicationDetailsView`
 * returns them. No component shows them at present.
 */
export const PublicationDetailsFactory = {
  createReadBookDetailsView: (book: Publication) => ({
    ...createCommonDetails(book),
    // Unlike in the common details, a missing difficulty stays undefined.
    difficulty: book.difficulty,
  }),

  createEditBookDetailsView: (
    book: Publication,
    { relatedStudyGuides = [] }: { relatedStudyGuides?: RelatedStudyGuide[] },
  ) => ({
    ...createCommonDetails(book),
    yrnId: book.yrnId,
    version: book.publish?.version?.value ?? '',
    date: getPublishDate(book.date),
    weight: book.weight,
    accessStatus: book.accessStatus,
    language: book.language,
    defaultStudyGuideId: book.defaultStudyGuideId,
    relatedStudyGuides: relatedStudyGuides.map((guide) =>
      createStudyGuideSummary(guide, book.defaultStudyGuideId),
    ),
  }),

  createStudyGuideDetailsView(
    guide: Publication,
    book: Pick<Publication, 'id' | 'author' | 'name'> | undefined,
    userId: string,
  ) {
    const status: PublicationStatus = guide.publicationStatus ?? DRAFT
    return {
      ...createCommonDetails(guide),
      bookId: book?.id,
      bookAuthor: book?.author,
      bookTitle: book?.name,
      showDifficulty: true,
      statusLabel: getPublicationStatusLabel(status),
      status,
      isPublished: status === PUBLISHED,
      isAuthor: guide.userIds?.includes(userId) ?? false,
      studyGuideCopyId: guide.studyGuideCopyId,
      hasChanges: Boolean(guide.studyGuideCopyId),
    }
  },

  createSyllabusDetailsView: (
    syllabus: Publication,
    { studyCourseItems = [], difficulty = '0.0' }: SyllabusInformation,
    userId: string,
  ) => ({
    ...createCommonDetails(syllabus),
    studyCourseItems,
    itemsNumber: studyCourseItems.length,
    difficulty,
    status: syllabus.publicationStatus ?? DRAFT,
    isAuthor: (syllabus.userId ?? '') === userId,
    showDifficulty: true,
    hasChanges: false,
  }),

  createLibrarySetViewDetailsView: (
    set: Publication,
    { wordsCount, publications = [] }: EditedSet,
    user: { adminRole?: boolean },
  ) => ({
    ...createCommonDetails(set),
    wordsCount,
    bookNumber: set.publicationIds?.length ?? 0,
    publications,
    status: set.publicationStatus ?? DRAFT,
    hasChanges: Boolean(set.copyId),
    isAllowEdit: user.adminRole ?? false,
  }),

  createReadCompilationDetailsView: (compilation: Publication) => ({
    id: compilation.id,
    audio: compilation.audio,
    title: compilation.title,
    modifiedAt: compilation.modifiedAt,
    default: compilation.default,
    selectionsCount: getSelectionsCount(compilation.items),
    readingTime: compilation.readingTime ?? estimateReadingTime(compilation.wordsCount ?? 0),
    description: compilation.description,
    customClass: compilation.isShared ? 'compilation-shared-item' : '',
  }),

  createReadCollectionDetailsView: (collection: Publication) => ({
    id: collection.id,
    name: collection.name,
    author: collection.author,
    category: collection.category,
    readingTime: collection.readingTime,
    numberRelatedPublications: collection.items?.length ?? 0,
  }),
}

type Factory = typeof PublicationDetailsFactory
export type PublicationDetails = {
  [Operation in keyof Factory]: ReturnType<Factory[Operation]>
}[keyof Factory]
