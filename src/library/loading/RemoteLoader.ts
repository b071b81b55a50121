import type { AppMode } from '@/core/constants/application/AppModes'
import type { CatalogueData, CatalogueRequest } from '@/library/loading/SourceData'

export interface RemoteRequest extends CatalogueRequest {
  /** Without a connection only what the device has can answer. */
  isOnline: boolean
  mode: AppMode
}

/** One kind of request to the server, for one or more publication types. */
export interface RemoteLoader {
  /** For the log. */
  name: string
  /** A failure costs only this kind and not the whole load. */
  isOptional?: boolean
  load(request: RemoteRequest): Promise<Partial<CatalogueData>>
  /** What the device has of it. */
  loadCached?(): Promise<Partial<CatalogueData> | undefined>
}
