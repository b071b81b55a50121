import { markRaw } from 'vue'
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { uuid } from '@/core/utilities/identifiers'
import { createFluentBuilder, type FluentBuilder } from '@/materials/records/createFluentBuilder'
import type { HighlightData } from '@/materials/records/HighlightData'
import { toInTextRangeLocator } from '@/materials/records/toInTextLocator'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

export interface BookmarkSource {
  id?: string
  type?: string
  /** The paragraph number that the user sees next to the text. */
  paraNum?: string | number
  locator?: InTextRangeLocator | string
  createdAt?: number
  paragraphId?: string
  blockId?: string
  highlightedQuote?: string
}

/**
 * Returns a bookmark in the form that is stored and sent. The default values are only for `RawMaterialsFactory`,
 * because a `BookmarkMaterial` has all fields.
 */
export const createRawBookmark = (source: BookmarkSource) => ({
  id: source.id ?? uuid(),
  type: source.type ?? MaterialTypes.BOOKMARK,
  createdAt: source.createdAt ?? Date.now(),
  blockId: source.blockId,
  locator: toInTextRangeLocator(source.locator).serialize(),
  paraNum: source.paraNum,
  paragraphId: source.paragraphId,
})

export type RawBookmark = ReturnType<typeof createRawBookmark>

/** The CSS class of all bookmarks in the text. */
export const BOOKMARK_CLASS = 'bookmark-cat-31'

/** Returns the CSS properties of bookmarks in the text, by selector. */
export const getBookmarkCategoryStyles = (): Record<string, Record<string, string>> => ({
  [`.${BOOKMARK_CLASS}`]: {
    background: 'none',
    'box-shadow': 'none',
    'background-color': '#fbc333',
    color: 'black',
    cursor: 'pointer',
  },
})

/** A bookmark on a range of text. */
export class BookmarkMaterial {
  readonly id: string
  readonly type = MaterialTypes.BOOKMARK
  readonly paraNum: string | number
  readonly locator: InTextRangeLocator
  readonly createdAt: number
  readonly paragraphId: string
  readonly blockId: string
  readonly categoryClass = BOOKMARK_CLASS
  /** The marked text. Empty until a list needs it. */
  readonly highlightedQuote: string

  constructor(source: BookmarkSource) {
    this.id = source.id ?? uuid()
    this.paraNum = source.paraNum ?? ''
    this.locator = toInTextRangeLocator(source.locator)
    this.createdAt = source.createdAt ?? Date.now()
    const { prefixedParagraphId } = this.locator.startLocator
    this.paragraphId = source.paragraphId || prefixedParagraphId
    this.blockId = source.blockId || prefixedParagraphId
    this.highlightedQuote = source.highlightedQuote ?? ''
  }

  getHighlightData(): HighlightData {
    return { prefix: 'mark', readerClass: 'mark-bookmark-reader', idAttribute: 'data-bookmark-id' }
  }

  createRawMaterial(): RawBookmark {
    return createRawBookmark(this)
  }
}

// The store replaces a changed bookmark, so Vue does not have to observe its fields. All instances inherit this
// mark from the prototype.
markRaw(BookmarkMaterial.prototype)

const setters = {
  setId: (id: string) => ({ id }),
  setBlockId: (blockId: string) => ({ blockId }),
  setLocator: (locator: InTextRangeLocator) => ({ locator }),
  setParaNum: (paraNum: string | number) => ({ paraNum }),
  setCreatedAt: (createdAt: number) => ({ createdAt }),
}

export const createBookmarkBuilder = (): FluentBuilder<typeof setters, BookmarkMaterial> =>
  createFluentBuilder(setters, (fields: BookmarkSource) => new BookmarkMaterial(fields))
