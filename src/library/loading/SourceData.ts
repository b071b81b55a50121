import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { PublicationsData } from '@/library/records/PublicationFields'
import type { CataloguedType } from '@/library/records/PublicationTableNames'
import type { RelatedStudyGuidesMap } from '@/library/records/RelatedStudyGuides'

/** What one source knows of the requested publications. Its entries are never changed afterwards. */
export interface CatalogueData {
  /** The same lists as before when nothing has changed. */
  publicationsData: PublicationsData
  relatedStudyGuides?: RelatedStudyGuidesMap
  suggestedBooks?: PublicationsData
  /** The source has failed, and the device had nothing in its place. */
  isIncomplete?: boolean
}

export interface SourceData extends CatalogueData {
  source: AssetSource
}

export type LoadErrorHandler = (error: unknown, messageKey: string) => void

export interface CatalogueRequest {
  publicationsTypes: CataloguedType[]
  /** Asks the server whether there is something new. */
  forceRemote?: boolean
  isSuggestionsEnabled?: boolean
  isGuestUser?: boolean
  isLoggingOut?: boolean
  /** A try has failed; others may follow. */
  onFailedAttempt?: () => void
}
