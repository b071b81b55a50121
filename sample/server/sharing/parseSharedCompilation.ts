import { parsers } from '../rest/parsers'

const { text, number, boolean, primitive, list, object, dictionary } = parsers

const dated = { createdAt: primitive, modifiedAt: number }

/** Old excerpts hold their place as a record of two points. */
const place = (value: unknown) => text(value) ?? dictionary(dictionary(primitive))(value)

const item = object({
  _id: text,
  type: text,
  compilationId: text,
  ...dated,
  title: text,
  content: text,
  language: text,
  wordsCount: number,
  audio: primitive,
  // Times and words stand beside each other: none may be left out.
  alignment: (value) => (Array.isArray(value) ? (value as unknown[]) : undefined),
  locator: place,
  location: place,
  blockId: text,
  publication: dictionary(primitive),
})

/** A compilation as its owner lets others read it. */
export const parseSharedCompilation = object({
  _id: text,
  type: text,
  ...dated,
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
  items: list(item),
})
