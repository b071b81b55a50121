import { AgentTools } from '@/data/agent/AgentTools'

/** What the ids of each kind of document begin with. */
export const documentPrefixes = {
  pub: 'pub',
  compilation: 'compilation',
  compilationItem: 'compitem',
  compilationSectionItem: 'compitem-section',
  customizedBook: 'custombook',
  user: 'user',
  recentBook: 'recentbook',
  course: 'course',
  usernotes: 'usernotes',
  bookmarks: 'bookmarks',
  tags: 'tags',
  notehashtags: 'notehashtags',
  message: 'message',
  flashcard: 'flashcard',
  question: 'question',
  discussion: 'discussion',
  discussionMessage: 'discussionmessage',
  bookProgress: 'bookprogress',
  libraryProgress: 'libraryprogress',
  userSettings: 'usersettings',
  userActivity: 'useractivity',
  favouritePublications: 'favourite-publications',
} as const

type Kind = keyof typeof documentPrefixes
type KeyRequired = 'recentBook' | 'notehashtags' | 'userSettings'
type IdBuilders = { [K in Kind]: K extends KeyRequired ? (key: string) => string : (key?: string) => string }

const buildId =
  (start: string) =>
  (key: string = AgentTools.guid()): string =>
    `${start}-${key}`

/** Without a key, where one is not required, the id is a new one. */
export const documentIds = Object.fromEntries(
  Object.entries(documentPrefixes).map(([kind, start]) => [kind, buildId(start)]),
) as IdBuilders
