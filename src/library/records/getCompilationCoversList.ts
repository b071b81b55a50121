import { getLogger } from '@/core/logging/Logger'
import { HttpClient } from '@/data/HttpClient'

/** An image that the user can choose as the cover of a compilation. */
export interface CompilationCover {
  fileName: string
  relativePath: string
}

const logger = getLogger('CompilationsService')

/** Loads the list of covers. Returns an empty list if the request fails. */
export async function getCompilationCoversList(serverUrl: string): Promise<CompilationCover[]> {
  try {
    // The covers in this folder are for both editions.
    const url = `${serverUrl}compilation-covers/qor/compilationCoversList.json`
    const { data } = await HttpClient.get<CompilationCover[]>(url)
    // A server that does not know this file can answer with an empty object.
    return Array.isArray(data) ? data : []
  } catch (error) {
    logger.warn('Error on get compilation covers list', error)
    return []
  }
}
