import { randomUUID } from 'node:crypto'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { booksOf } from '../files/booksOf'
import { editor, refusal, type Controller } from '../rest/Controller'

/** The notes and bookmarks of readers lie in their documents; here editors begin the study guide of a book. */
export const Materials: Controller = {
  path: 'rest/materials',
  actions: {
    'POST update': editor(({ data, user }, { state, publications }) => {
      const book = booksOf(publications.catalogue()).find(({ id }) => id === data.bookId)
      if (!data.editor || !book) return refusal('This is no study guide of a book.')
      const {
        id: bookId,
        name,
        author,
        category,
        language,
        difficulty,
        readingTime,
        wordsCount,
        cover,
      } = book
      const about = { bookId, name, author, category, language, difficulty, readingTime, wordsCount, cover }
      const guide = {
        _id: randomUUID(),
        type: 'StudyGuide' as const,
        ...about,
        isOriginal: true,
        userIds: [user.id],
        publicationStatus: PublicationStatuses.DRAFT,
        statusModifiedAt: Date.now(),
      }
      state.studyGuides.push(guide)
      return guide
    }),
  },
}
