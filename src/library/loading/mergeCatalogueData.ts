import { compact } from 'es-toolkit'
import type { CatalogueData } from '@/library/loading/SourceData'
import type { PublicationsData } from '@/library/records/PublicationFields'

function joinLists(maps: (PublicationsData | undefined)[]): PublicationsData {
  const joined = new Map<string, PublicationsData[string]>()
  for (const [language, list] of compact(maps).flatMap((map) => Object.entries(map))) {
    if (!Array.isArray(list)) continue
    const earlier = joined.get(language)
    joined.set(language, earlier ? [...earlier, ...list] : list)
  }
  return Object.fromEntries(joined)
}

/** What only one part has stays the same object, so that others see at once that nothing has changed. */
export function mergeCatalogueData(parts: Partial<CatalogueData>[]): CatalogueData {
  const guides = compact(parts.map(({ relatedStudyGuides }) => relatedStudyGuides))
  return {
    publicationsData: joinLists(parts.map(({ publicationsData }) => publicationsData)),
    relatedStudyGuides: guides.length === 1 ? guides[0] : Object.assign({}, ...guides),
    suggestedBooks: joinLists(parts.map(({ suggestedBooks }) => suggestedBooks)),
    isIncomplete: parts.some(({ isIncomplete }) => isIncomplete),
  }
}
