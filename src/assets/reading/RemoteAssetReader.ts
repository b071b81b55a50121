import { FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper } from '@/assets/files/ReadOptions'
import { ContentTable } from '@/assets/publication/ContentTable'
import { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import { readFileMap } from '@/assets/publication/readFileMap'
import { AbstractAssetReader } from '@/assets/reading/AbstractAssetReader'
import { createServerMapPath } from '@/assets/reading/createServerMapPath'
import { AssetSources } from '@/core/constants/files/AssetSources'

/** Reads everything from the server. */
export class RemoteAssetReader extends AbstractAssetReader {
  protected readonly sources = [AssetSources.REMOTE]
  protected readonly useCache = false

  protected async prepare(publicationId: string): Promise<PublicationTrackingItem> {
    const access = { path: createServerMapPath(publicationId), source: AssetSources.REMOTE }
    const content = await FilesHandling.readFile(access, ReadOptionsHelper.getParsedJsonOptions())
    const fileMap = readFileMap(content, AssetSources.REMOTE)
    const table = new ContentTable({}, AssetSources.REMOTE)
    return new PublicationTrackingItem(publicationId, fileMap, fileMap, [table])
  }
}
