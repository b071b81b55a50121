import type { AppMode } from '@/core/constants/application/AppModes'
import type { CatalogueData, CatalogueRequest } from '@/library/loading/SourceData'

export interface RemoteRequest extends CatalogueRequest {
  isOnline: boolean
  mode: AppMode
}

/** Loads publications of one or more types from the server. */
export interface RemoteLoader {
  /** For the log. */
  name: string
  /** If true, the rest of the catalogue is loaded even if this loader fails. */
  isOptional?: boolean
  load(request: RemoteRequest): Promise<Partial<CatalogueData>>
  /** Returns the last response from the cache on the device. Without this method, the one in memory is used. */
  loadCached?(): Promise<Partial<CatalogueData> | undefined>
}
