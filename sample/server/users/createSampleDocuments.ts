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
import { createProgressDocuments } from './createProgressDocuments'
import { type SourceParagraph, readSourceParagraphs } from './readSourceParagraphs'

const bookId = 'the-tall-chair'
const notesCount = 400
const day = 24 * 60 * 60 * 1000
const firstDay = Date.UTC(2025, 8, 1, 18)
const categories = [
  { id: 100, name: 'Sea words', color: '#cae2ff', nightColor: '#3d4c80' },
  { id: 101, name: 'To read aloud', color: '#ffcdd2', nightColor: '#9a3741' },
  { id: 102, name: 'Jokes', color: '#c8c7f4', nightColor: '#5c5ba1' },
]
const hashtags = ['sea', 'grandmother'].map((name) => ({
  id: `hashtag-${name}`,
  type: 'NoteHashtag',
  name,
  createdAt: firstDay,
  modifiedAt: firstDay,
}))
/** As the text editor writes it: bold and coloured words, a link, both kinds of list, an empty line, two directions. */
const formattedNote = [
  '<p>An <strong>old</strong> house, and a <span style="color: rgb(230, 0, 0);">red</span> door:</p>',
  '<ul><li>who lives there?</li><li>see <a href="https://lantern.example/houses" rel="noopener noreferrer" target="_blank">houses</a></li></ul>',
  '<p><br></p>',
  '<ol><li>read it aloud</li><li>read it again</li></ol>',
  '<p>البيت القديم على الشاطئ</p>',
].join('')

const remarks = ['', 'Ask Grandmother about this.', 'Say it slowly.', 'This comes back later!']

/** Several notes stand in one paragraph and overlap; the first three lie on the same words. */
function notes(paragraphs: SourceParagraph[]): UserNotesDocument {
  const list = Array.from({ length: notesCount }, (_, index) => {
    const { number, blockId, words } = paragraphs[
      index < 3 ? 0 : index % paragraphs.length
    ] as SourceParagraph
    const round = Math.floor(index / paragraphs.length)
    const first = Math.min(round * 2, words.length - 1)
    const last = Math.min(first + 2, words.length - 1)
    const time = firstDay + index * 60_000
    const category = [1, 2, 3, ...categories.map(({ id }) => id)][index % 6]
    return {
      id: `note-${index}`,
      type: 'Annotation',
      createdAt: time,
      modifiedAt: time,
      blockId,
      start: `${number}.${words[first]?.[0]}`,
      end: `${number}.${words[last]?.[1]}`,
      category,
      categoryId: category,
      note: index === 1 ? formattedNote : remarks[index % remarks.length],
      studyGuide: false,
      isDeleted: false,
      noteHashtags: index % 10 === 1 ? hashtags : [],
    }
  })
  return {
    _id: `usernotes-${bookId}-userdefault`,
    type: 'usernotes',
    content: { pubId: bookId, courseId: false },
    notes: list,
    tags: [],
  }
}

const ownCategories = (): TagsDocument => ({
  _id: `tags-${bookId}`,
  type: 'tags',
  values: categories.map((category) => ({
    ...category,
    isDefault: false,
    editorOnly: false,
    underline: 'pencilUnderline',
    version: 1,
    modifiedAt: firstDay,
    isDeleted: false,
  })),
})

const ownHashtags = (user: string): NoteHashtagsDocument => ({
  _id: `notehashtags-${user}`,
  type: 'notehashtags',
  noteHashtags: hashtags,
  createdAt: firstDay,
})

const bookmarks = (paragraphs: SourceParagraph[]): BookmarksDocument => ({
  _id: `bookmarks-${bookId}`,
  type: 'bookmarks',
  createdAt: firstDay,
  bookmarks: paragraphs
    .filter((_, index) => index % 10 === 0)
    .slice(0, 30)
    .map(({ number, blockId, words }) => ({
      id: `bookmark-${number}`,
      type: 'Bookmark',
      createdAt: firstDay + number * 60_000,
      blockId,
      locator: `${number}.0.${words[0]?.[1]}`,
      paraNum: String(number),
      paragraphId: `para_${number}`,
    })),
})

const favourites = (books: BookEntry[], user: string): FavouritePublicationsDocument => ({
  _id: `favourite-publications-${user}`,
  type: 'FavouritePublications',
  userId: user,
  createdAt: firstDay,
  favouritePubsMap: Object.fromEntries(
    books.map(({ id, type }, index) => [id, { id, type, addedAt: firstDay + index * day }]),
  ),
})

/** The newest first, as they were read. */
const recentBooks = (books: BookEntry[], user: string): RecentBookDocument => ({
  _id: `recentbook-${user}`,
  type: 'RecentBook',
  userId: user,
  books: books.map(({ id, type }, index) => ({
    publicationId: id,
    publicationType: type,
    lastOpenedAt: Date.now() - (index + 1) * day,
  })),
  studyGuides: [],
  studyCourse: [],
  studyClass: [],
  compilations: [],
})

const studyClass = (user: string): StudyClassDocument => ({
  _id: 'course-net-loft',
  type: 'StudyClass',
  classId: 'net-loft',
  publicationId: bookId,
  publicationType: 'Book',
  registeredAt: firstDay,
  modifiedAt: firstDay,
  classType: 'Institutional',
  name: 'The Net Loft Reads',
  description: 'One chapter a week, aloud.',
  studyWeekDays: ['Monday', 'Wednesday', 'Friday'],
  allowDiscussions: true,
  allowSkipBooks: false,
  expectedDuration: 1_800_000,
  teachers: {
    [user]: {
      registeredAt: firstDay,
      modifiedAt: firstDay,
      active: true,
      actions: [{ performedAt: firstDay, actionType: 'ClassWasCreatedByTeacher', comment: '' }],
    },
  },
  status: 'Active',
})

/** What somebody has who has read and noted a good deal. The ids lack the suffix of their owner. */
export function createSampleDocuments(books: BookEntry[], user: string, userId: string): StoredDocument[] {
  const novella = books.find(({ id }) => id === bookId)
  if (!novella) return []
  const paragraphs = readSourceParagraphs(bookId)
  const others = books.filter(({ id, language }) => id !== bookId && language === 'en')
  return [
    notes(paragraphs),
    ownCategories(),
    ownHashtags(user),
    bookmarks(paragraphs),
    ...createProgressDocuments([novella, ...others.slice(0, 4)], readSourceParagraphs, userId),
    favourites([novella, ...others.slice(4, 7)], user),
    recentBooks([novella, ...others.slice(0, 4)], user),
    studyClass(user),
  ]
}
