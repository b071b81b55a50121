import { parsers } from '../rest/parsers'

const { text, number, boolean, primitive, list, object, dictionary } = parsers

const dateFields = { createdAt: primitive, modifiedAt: number }

/** A locator. In old excerpts, it is an object with two points instead of a text. */
const locator = (value: unknown) => text(value) ?? dictionary(dictionary(primitive))(value)

const compilationItem = object({
  _id: text,
  type: text,
  compilationId: text,
  ...dateFields,
  title: text,
  content: text,
  language: text,
  wordsCount: number,
  audio: primitive,
  // The word times are matched with the words by index. `list` would shift them, because it leaves out invalid items.
  alignment: (value) => (Array.isArray(value) ? (value as unknown[]) : undefined),
  locator,
  location: locator,
  blockId: text,
  publication: dictionary(primitive),
})

/**
 * Parses a compilation that a client wants to share. Everyone with the link can read the result, so it contains only
 * the fields that are listed here. For example, the ids of removed items stay private.
 */
export const parseSharedCopy = object({
  _id: text,
  type: text,
  ...dateFields,
  title: text,
  description: text,
  slug: text,
  language: text,
  audio: boolean,
  wordsCount: number,
  selectionsCount: number,
  coverFileName: text,
  default: boolean,
  isShared: boolean,
  authorId: text,
  sharingUrl: text,
  items: list(compilationItem),
})
