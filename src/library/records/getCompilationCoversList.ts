import { getLogger } from '@/core/logging/Logger'
import { HttpClient } from '@/data/HttpClient'

/** A picture that a compilation can take as its cover. */
export interface CompilationCover {
  fileName: string
  relativePath: string
}

const logger = getLogger('CompilationsService')

/** Empty when the server cannot tell. */
export async function getCompilationCoversList(serverUrl: string): Promise<CompilationCover[]> {
  try {
    const url = `${serverUrl}compilation-covers/qor/compilationCoversList.json`
    return (await HttpClient.get<CompilationCover[] | null>(url)).data ?? []
  } catch (error) {
    logger.warn('Error on get compilation covers list', error)
    return []
  }
}
