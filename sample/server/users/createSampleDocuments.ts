import { uniqBy } from 'es-toolkit'
import type { StoredDocument } from '@/core/StoredDocument'
import type {
  BookmarksDocument,
  FavouritePublicationsDocument,
  NoteHashtagsDocument,
  RecentBookDocument,
  StudyClassDocument,
  TagsDocument,
  UserNotesDocument,
} from '@/data/documents/UserDocuments'
import type { BookEntry } from '../../library/publishing/Publication'
import { listAllBooks } from '../files/listAllBooks'
import type { Publications } from '../files/Publications'
import { createProgressDocuments } from './createProgressDocuments'
import { createReadingHistory, novellaStartDaysAgo, type ReadingSession } from './createReadingHistory'
import { readSourceParagraphs, type SourceParagraph } from './readSourceParagraphs'

const bookId = 'the-tall-chair'
const noteCount = 400
const shortBookCount = 10
const recentBookCount = 5
const dayMs = 24 * 60 * 60 * 1000
/** The user began to take notes when they began the novella. */
const createdAt = Date.now() - novellaStartDaysAgo * dayMs
const categories = [
  { id: 100, name: 'Sea words', color: '#cae2ff', nightColor: '#3d4c80' },
  { id: 101, name: 'To read aloud', color: '#ffcdd2', nightColor: '#9a3741' },
  { id: 102, name: 'Jokes', color: '#c8c7f4', nightColor: '#5c5ba1' },
]
const hashtags = ['sea', 'grandmother'].map((name) => ({
  id: `hashtag-${name}`,
  type: 'NoteHashtag',
  name,
  createdAt,
  modifiedAt: createdAt,
}))
/**
 * A note with everything that the text editor can create: bold and coloured words, a link, both kinds of list, an
 * empty line, and text in both directions.
 */
const formattedNote = [
  '<p>An <strong>old</strong> house, and a <span style="color: rgb(230, 0, 0);">red</span> door:</p>',
  '<ul><li>who lives there?</li><li>see <a href="https://lantern.example/houses" rel="noopener noreferrer" target="_blank">houses</a></li></ul>',
  '<p><br></p>',
  '<ol><li>read it aloud</li><li>read it again</li></ol>',
  '<p>البيت القديم على الشاطئ</p>',
].join('')

const shortNotes = ['', 'Ask Grandmother about this.', 'Say it slowly.', 'This comes back later!']

/** Creates notes in all paragraphs. Some overlap, and the first three are attached to the same words. */
function createNotes(paragraphs: SourceParagraph[]): UserNotesDocument {
  const list = Array.from({ length: noteCount }, (_, index) => {
    const paragraphIndex = index < 3 ? 0 : index % paragraphs.length
    const { number, blockId, words } = paragraphs[paragraphIndex] as SourceParagraph
    // When each paragraph has a note, the next round adds another one, which starts two words later.
    const round = Math.floor(index / paragraphs.length)
    const firstWord = Math.min(round * 2, words.length - 1)
    const lastWord = Math.min(firstWord + 2, words.length - 1)
    const time = createdAt + index * 60_000
    // 1 to 3 are the ids of built-in categories.
    const category = [1, 2, 3, ...categories.map(({ id }) => id)][index % 6]
    return {
      id: `note-${index}`,
      type: 'Annotation',
      createdAt: time,
      modifiedAt: time,
      blockId,
      start: `${number}.${words[firstWord]?.[0]}`,
      end: `${number}.${words[lastWord]?.[1]}`,
      category,
      categoryId: category,
      note: index === 1 ? formattedNote : shortNotes[index % shortNotes.length],
      studyGuide: false,
      isDeleted: false,
      noteHashtags: index % 10 === 1 ? hashtags : [],
    }
  })
  return {
    // "userdefault" replaces the id of a study class, to which these notes do not belong.
    _id: `usernotes-${bookId}-userdefault`,
    type: 'usernotes',
    content: { pubId: bookId, courseId: false },
    notes: list,
    tags: [],
  }
}

const createCategories = (): TagsDocument => ({
  _id: `tags-${bookId}`,
  type: 'tags',
  values: categories.map((category) => ({
    ...category,
    isDefault: false,
    editorOnly: false,
    underline: 'pencilUnderline',
    version: 1,
    modifiedAt: createdAt,
    isDeleted: false,
  })),
})

const createHashtags = (user: string): NoteHashtagsDocument => ({
  _id: `notehashtags-${user}`,
  type: 'notehashtags',
  noteHashtags: hashtags,
  createdAt,
})

const createBookmarks = (paragraphs: SourceParagraph[]): BookmarksDocument => ({
  _id: `bookmarks-${bookId}`,
  type: 'bookmarks',
  createdAt,
  bookmarks: paragraphs
    .filter((_, index) => index % 10 === 0)
    .slice(0, 30)
    .map(({ number, blockId, words }) => ({
      id: `bookmark-${number}`,
      type: 'Bookmark',
      createdAt: createdAt + number * 60_000,
      blockId,
      locator: `${number}.0.${words[0]?.[1]}`,
      paraNum: String(number),
      paragraphId: `para_${number}`,
    })),
})

const createFavourites = (books: BookEntry[], user: string): FavouritePublicationsDocument => ({
  _id: `favourite-publications-${user}`,
  type: 'FavouritePublications',
  userId: user,
  createdAt,
  favouritePubsMap: Object.fromEntries(
    books.map(({ id, type }, index) => [id, { id, type, addedAt: createdAt + index * dayMs }]),
  ),
})

/** Creates the list of the books that the user has read last. The latest one comes first. */
const createRecentBooks = (history: ReadingSession[], user: string): RecentBookDocument => ({
  _id: `recentbook-${user}`,
  type: 'RecentBook',
  userId: user,
  books: uniqBy(history.toReversed(), ({ book }) => book.id)
    .slice(0, recentBookCount)
    .map(({ book, time }) => ({
      publicationId: book.id,
      publicationType: book.type,
      lastOpenedAt: time,
    })),
  studyGuides: [],
  studyCourse: [],
  studyClass: [],
  compilations: [],
})

const createStudyClass = (user: string): StudyClassDocument => ({
  _id: 'course-net-loft',
  type: 'StudyClass',
  classId: 'net-loft',
  publicationId: bookId,
  publicationType: 'Book',
  registeredAt: createdAt,
  modifiedAt: createdAt,
  classType: 'Institutional',
  name: 'The Net Loft Reads',
  description: 'One chapter a week, aloud.',
  studyWeekDays: ['Monday', 'Wednesday', 'Friday'],
  allowDiscussions: true,
  allowSkipBooks: false,
  expectedDuration: 1_800_000,
  teachers: {
    [user]: {
      registeredAt: createdAt,
      modifiedAt: createdAt,
      active: true,
      actions: [{ performedAt: createdAt, actionType: 'ClassWasCreatedByTeacher', comment: '' }],
    },
  },
  status: 'Active',
})

/**
 * Creates the documents of a user who reads a lot and takes many notes. `user` is the user's name on the document
 * server. The ids do not contain it yet.
 */
export function createSampleDocuments(
  publications: Publications,
  user: string,
  userId: string,
): StoredDocument[] {
  const books = listAllBooks(publications.getCatalogue())
  const novella = books.find(({ id }) => id === bookId)
  if (!novella) return []
  const others = books.filter(({ id, language }) => id !== bookId && language === 'en')
  const history = createReadingHistory(novella, others.slice(0, shortBookCount))
  const paragraphs = readSourceParagraphs(bookId, publications.getPublishedTexts(bookId))
  return [
    createNotes(paragraphs),
    createCategories(),
    createHashtags(user),
    createBookmarks(paragraphs),
    ...createProgressDocuments(history, userId),
    createFavourites([novella, ...others.slice(4, 7)], user),
    createRecentBooks(history, user),
    createStudyClass(user),
  ]
}
