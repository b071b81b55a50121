import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { PublicationsData } from '@/library/records/PublicationFields'
import type { CataloguedType } from '@/library/records/PublicationTableNames'
import type { RelatedStudyGuidesMap } from '@/library/records/RelatedStudyGuides'

/** The requested publications. Later loads can return the same objects again, so callers must not change them. */
export interface CatalogueData {
  /** If the books have not changed, these are the same objects as in the last load, so they can be compared quickly. */
  publicationsData: PublicationsData
  relatedStudyGuides?: RelatedStudyGuidesMap
  suggestedBooks?: PublicationsData
  /** True if a request has failed and the device has no earlier response to it. */
  isIncomplete?: boolean
}

export interface SourceData extends CatalogueData {
  source: AssetSource
}

export type LoadErrorHandler = (error: unknown, messageKey: string) => void

export interface CatalogueRequest {
  publicationsTypes: CataloguedType[]
  /** Whether to ask the server for changes even if the device has the data. */
  forceRemote?: boolean
  isSuggestionsEnabled?: boolean
  isGuestUser?: boolean
  /** While the user signs out, the compilations for guests are loaded. */
  isLoggingOut?: boolean
  /** Called after each failed attempt, even if others follow. */
  onFailedAttempt?: () => void
}
