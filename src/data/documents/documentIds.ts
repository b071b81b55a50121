import { AgentTools } from '@/data/agent/AgentTools'

/** The first part of the document ids, by kind. */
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
/** The kinds whose ids always end with the id of the owner, never with a random key. */
type KeyRequired = 'recentBook' | 'notehashtags' | 'userSettings'
type IdBuilders = { [K in Kind]: K extends KeyRequired ? (key: string) => string : (key?: string) => string }

const createIdBuilder =
  (prefix: string) =>
  (key: string = AgentTools.guid()): string =>
    `${prefix}-${key}`

/** Functions that build document ids, by kind. Most of them create a random key if none is passed. */
export const documentIds = Object.fromEntries(
  Object.entries(documentPrefixes).map(([kind, prefix]) => [kind, createIdBuilder(prefix)]),
) as IdBuilders
