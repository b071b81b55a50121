import { form } from '../rest/form'

const { text, number, flag, plain, list, record, map } = form

const dated = { createdAt: plain, modifiedAt: number }

/** Old excerpts hold their place as a record of two points. */
const place = (value: unknown) => text(value) ?? map(map(plain))(value)

const item = record({
  _id: text,
  type: text,
  compilationId: text,
  ...dated,
  title: text,
  content: text,
  language: text,
  wordsCount: number,
  audio: plain,
  // Times and words stand beside each other: none may be left out.
  alignment: (value) => (Array.isArray(value) ? (value as unknown[]) : undefined),
  locator: place,
  location: place,
  blockId: text,
  publication: map(plain),
})

/** A compilation as its owner lets others read it. */
export const sharedForm = record({
  _id: text,
  type: text,
  ...dated,
  title: text,
  description: text,
  slug: text,
  language: text,
  audio: flag,
  wordsCount: number,
  selectionsCount: number,
  coverFileName: text,
  default: flag,
  isShared: flag,
  authorId: text,
  sharingUrl: text,
  items: list(item),
})
