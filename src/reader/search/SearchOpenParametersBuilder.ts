import type { RawOpenParameters } from '@/reader/opening/RawOpenParameters'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { SelectionStringUtils } from '@/reader/text/SelectionStringUtils'
import type { SearchQuery } from '@/search/SearchPassage'
import type { SearchHit } from '@/search/SearchElementProps'

/** The distance from the top of the window to the found passage, as a share of the window's height. */
const TOP_SHARE = 1 / 3

function createSelectionString(locator: string): string {
  const range = deserialize(locator)
  if (!(range instanceof InTextRangeLocator)) throw new Error(`Not a range of text: ${locator}`)
  return SelectionStringUtils.createSelectionStringFromLocator(range)
}

export const SearchOpenParametersBuilder = {
  /** Returns the parameters with which the reader opens a search result and highlights its words. */
  buildOpenParameters(
    hit: Pick<SearchHit, 'publicationId' | 'slug' | 'locator' | 'bookMeta'> & { paraId?: string },
    /** Not used: the hit contains its locator. */
    _locator: string | undefined,
    query: Partial<SearchQuery> | null | undefined,
    /** Only stored. The reader does not use it at present. */
    reload: boolean,
  ): RawOpenParameters {
    const locator = hit.bookMeta ? hit.bookMeta.locator : hit.locator
    return {
      slug: hit.slug || hit.publicationId,
      paragraphId: locator || hit.paraId,
      openOffset: -Math.round(window.innerHeight * TOP_SHARE),
      reload,
      ...(locator && {
        highlight: {
          // The reader finds words only as they are written in the book. `query.stems` are simplified.
          stems: query?.standAloneWords ?? query?.stems ?? [],
          quotes: query?.quotes ?? [],
          selectionString: createSelectionString(locator),
        },
      }),
      searchNavigation: true,
    }
  },
}
