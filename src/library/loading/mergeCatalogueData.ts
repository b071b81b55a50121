import { compact } from 'es-toolkit'
import type { CatalogueData } from '@/library/loading/SourceData'
import type { PublicationsData } from '@/library/records/PublicationFields'

function mergeLists(maps: (PublicationsData | undefined)[]): PublicationsData {
  const merged = new Map<string, PublicationsData[string]>()
  for (const [language, list] of compact(maps).flatMap((map) => Object.entries(map))) {
    if (!Array.isArray(list)) continue
    const earlierList = merged.get(language)
    merged.set(language, earlierList ? [...earlierList, ...list] : list)
  }
  return Object.fromEntries(merged)
}

/**
 * Merges the data of several loaders. A list is only copied if two loaders have returned a list for the same language.
 * Otherwise, it can be the same object as in the last load, so that `isSamePublicationsData` compares it quickly.
 */
export function mergeCatalogueData(parts: Partial<CatalogueData>[]): CatalogueData {
  const guides = compact(parts.map(({ relatedStudyGuides }) => relatedStudyGuides))
  return {
    publicationsData: mergeLists(parts.map(({ publicationsData }) => publicationsData)),
    relatedStudyGuides: guides.length === 1 ? guides[0] : Object.assign({}, ...guides),
    suggestedBooks: mergeLists(parts.map(({ suggestedBooks }) => suggestedBooks)),
    isIncomplete: parts.some(({ isIncomplete }) => isIncomplete),
  }
}
