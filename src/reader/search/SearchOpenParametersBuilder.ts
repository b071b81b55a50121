import type { RawOpenParameters } from '@/reader/opening/OpenParameterStore'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { SelectionStringUtils } from '@/reader/text/SelectionStringUtils'
import type { SearchQuery } from '@/search/SearchPassage'
import type { SearchHit } from '@/search/SearchElementProps'

/** How much of the window lies above the found passage. */
const SHARE_ABOVE = 1 / 3

function describeSelection(locator: string): string {
  const range = deserialize(locator)
  if (!(range instanceof InTextRangeLocator)) throw new Error(`No passage: ${locator}`)
  return SelectionStringUtils.createSelectionStringFromLocator(range)
}

export const SearchOpenParametersBuilder = {
  /** Opens the reader at a hit, its words marked. The locator is always that of the hit. */
  buildOpenParameters(
    hit: Pick<SearchHit, 'publicationId' | 'slug' | 'locator' | 'bookMeta'> & { paraId?: string },
    _locator: string | undefined,
    query: Partial<SearchQuery> | null | undefined,
    reload: boolean,
  ): RawOpenParameters {
    const locator = hit.bookMeta ? hit.bookMeta.locator : hit.locator
    return {
      slug: hit.slug || hit.publicationId,
      paragraphId: locator || hit.paraId,
      openOffset: -Math.round(window.innerHeight * SHARE_ABOVE),
      reload,
      ...(locator && {
        highlight: {
          stems: query?.standAloneWords ?? query?.stems ?? [],
          quotes: query?.quotes ?? [],
          selectionString: describeSelection(locator),
        },
      }),
      searchNavigation: true,
    }
  },
}
