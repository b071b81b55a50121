import { FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper } from '@/assets/files/ReadOptions'
import { ContentTable } from '@/assets/publication/ContentTable'
import { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import { parseFileMap } from '@/assets/publication/parseFileMap'
import { AbstractAssetReader } from '@/assets/reading/AbstractAssetReader'
import { createRemoteFileMapPath } from '@/assets/reading/createRemoteFileMapPath'
import { AssetSources } from '@/core/constants/files/AssetSources'

/** Reads all files from the server and stores nothing on the device. For `AssetStrategy.REMOTE_SOURCE`. */
export class RemoteAssetReader extends AbstractAssetReader {
  protected readonly sources = [AssetSources.REMOTE]
  protected readonly useCache = false

  protected async loadTrackingItem(publicationId: string): Promise<PublicationTrackingItem> {
    const access = { path: createRemoteFileMapPath(publicationId), source: AssetSources.REMOTE }
    const content = await FilesHandling.readFile(access, ReadOptionsHelper.getParsedJsonOptions())
    const fileMap = parseFileMap(content, AssetSources.REMOTE)
    const table = new ContentTable({}, AssetSources.REMOTE)
    return new PublicationTrackingItem(publicationId, fileMap, fileMap, [table])
  }
}
