import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import { RequestService } from '@/data/RequestService'
import { CurrentTables } from '@/library/loading/CurrentTables'
import { groupByLanguage } from '@/library/loading/groupByLanguage'
import type { CatalogueData, CatalogueRequest, LoadErrorHandler } from '@/library/loading/SourceData'
import type { RawPublication } from '@/library/records/PublicationFields'
import {
  PublicationTableNames,
  type CataloguedType,
  type PublicationTableName,
} from '@/library/records/PublicationTableNames'

const schema = Object.fromEntries(Object.values(PublicationTableNames).map((table) => [table, 'id']))

const logger = getLogger('PublicationsLoaderFSService')
const tables = new CurrentTables()

async function loadStudyClasses(): Promise<RawPublication[]> {
  try {
    const { ok, data } = await RequestService.request<RawPublication[]>(
      'get',
      'StudyClass',
      'searchstudyclasses',
    )
    return ok && Array.isArray(data) ? data : []
  } catch (error) {
    logger.error(`Get error on search study classes error:${error}`)
    return []
  }
}

async function loadPublicationsOfType(type: CataloguedType): Promise<RawPublication[]> {
  // Suggestions always come from the server.
  if (type === PublicationTypes.SUGGESTED_BOOK) return []
  // Study classes, whose type has the old name `STUDY_COURSE`, are not stored in a table.
  if (type === PublicationTypes.STUDY_COURSE) return loadStudyClasses()
  return (await tables.getWithTimeout(schema)).getTableData(PublicationTableNames[type])
}

/**
 * Stores the records of the publications that are on the device, separately for each user. If `setUserId` has not been
 * called yet, all other functions wait for it. After a second, they use empty tables in memory instead.
 */
export const PublicationsLoaderFSService = {
  /** Switches to the tables of this user. Returns false if they are already open. */
  setUserId: (userId: string): boolean => tables.open({ name: userId, version: 1, schema }),

  async getPublicationsData(
    { publicationsTypes }: CatalogueRequest,
    errorHandler: LoadErrorHandler,
  ): Promise<CatalogueData> {
    try {
      const lists = await Promise.all(publicationsTypes.map(loadPublicationsOfType))
      return { publicationsData: groupByLanguage(lists.flat()) }
    } catch (error) {
      errorHandler(error, 'LibraryStore.FsBooks.notFound')
      return { publicationsData: {} }
    }
  },

  async savePublicationData(table: PublicationTableName, row: object): Promise<void> {
    // IndexedDB cannot store the reactive objects of Vue, so the row is converted to a plain object.
    const plainRow = JSON.parse(JSON.stringify(row)) as object
    await (await tables.getWithTimeout(schema)).savePublication(table, plainRow)
  },

  async removePublicationById(table: PublicationTableName, id: string): Promise<void> {
    await (await tables.getWithTimeout(schema)).removeById(table, id)
  },

  async removeTable(table: PublicationTableName, idsToKeep?: string[]): Promise<void> {
    await (await tables.getWithTimeout(schema)).removeTable(table, idsToKeep)
  },
}
