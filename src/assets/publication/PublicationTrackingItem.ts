import type { FileAccess } from '@/assets/files/FilesHandling'
import { AssetMapper } from '@/assets/publication/AssetMapper'
import type { AssetUpdateInfo } from '@/assets/publication/AssetUpdateInfo'
import {
  compareFileMaps,
  type Comparison,
  type FileRecord,
  findSource,
} from '@/assets/publication/compareFileMaps'
import type { ContentTable } from '@/assets/publication/ContentTable'
import type { FileMap } from '@/assets/publication/FileMap'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'

const TABLE_ORDER: AssetSource[] = [
  AssetSources.SD_CARD,
  AssetSources.FS,
  AssetSources.LOCAL_DB,
  AssetSources.REMOTE,
]

const emptyRecord: FileRecord = { hash: '', externalPublicationId: '' }

/** Where each file of a publication lies right now, and what a newer version would change. */
export class PublicationTrackingItem {
  readonly isAudioPublication: boolean
  readonly mapper: AssetMapper
  /** They change while files come and go, and with them the places of the files. */
  readonly contentsTables: ContentTable[]
  private comparison?: Comparison

  constructor(
    readonly id: string,
    readonly fileMap: FileMap,
    private readonly newestMap: FileMap,
    tables: ContentTable[],
  ) {
    this.mapper = new AssetMapper(fileMap)
    this.contentsTables = tables.toSorted(
      (a, b) => TABLE_ORDER.indexOf(a.source) - TABLE_ORDER.indexOf(b.source),
    )
    this.isAudioPublication = [AssetTypes.AUDIO, AssetTypes.ALIGNMENT].every(
      (type) => this.getAssetsByName(type).length > 0,
    )
  }

  get files(): Map<string, FileRecord> {
    return this.compare().files
  }

  get updateInfo(): AssetUpdateInfo {
    return this.compare().updateInfo
  }

  /** The version to update to, as if it were the one that is read. */
  createNewest(): PublicationTrackingItem {
    return new PublicationTrackingItem(this.id, this.newestMap, this.newestMap, this.contentsTables)
  }

  /** How many of its files lie on the device; two names may share one. */
  get progress(): number {
    // Asked after each file that comes, and a long book has thousands.
    let count = 0
    for (const { hash } of this.files.values()) {
      const source = hash && findSource(this.contentsTables, hash)
      if (source === AssetSources.FS || source === AssetSources.SD_CARD) count += 1
    }
    return count
  }

  createFilePath(name: string): string {
    return `${this.id}/${name}`
  }

  createAssetFilePathBySource(logicalName: string, source: AssetSource): string | undefined {
    if (source === AssetSources.REMOTE) return this.createDownloadFilePath(logicalName)
    const isInOwnFolder = source === AssetSources.FS || source === AssetSources.LOCAL_DB
    return isInOwnFolder ? this.createFilePath(this.getFileRealFileName(logicalName)) : undefined
  }

  /** The path in the source where the file lies; fails for files that only a newer version has. */
  locateFile(logicalName: string): FileAccess {
    const source = this.findFileSource(logicalName)
    const path = source && this.createAssetFilePathBySource(logicalName, source)
    if (source && path) return { path, source }
    const message = `Did not get file source by logicalName:${logicalName} in publication with id:${this.id}`
    throw Object.assign(new Error(message), { type: ErrorTypes.EMPTY_FILE_SOURCE })
  }

  createDownloadFilePath(logicalName: string): string {
    const { externalPublicationId, hash } = this.findRecord(logicalName)
    return `${externalPublicationId || this.id}/${hash}`
  }

  hasVersionFile(logicalName: string): boolean {
    return Boolean(this.getFileRealFileName(logicalName))
  }

  getFileRealFileName(logicalName: string): string {
    return this.findRecord(logicalName).hash
  }

  getFileMapSource(): AssetSource {
    return this.mapper.getSourceName()
  }

  getAssetsByName(assetType: AssetType): string[] {
    return this.mapper.getAssetsFile(assetType)
  }

  getAllFiles(): string[] {
    return [...this.files.keys()]
  }

  /** Where all files of the type lie; the server when they are scattered. */
  getAssetSourceByName(assetType: AssetType): AssetSource {
    const [first = ''] = this.getAssetsByName(assetType)
    const source = this.findFileSource(first)
    return source && this.isAssetAvailable(assetType, source) ? source : AssetSources.REMOTE
  }

  isAssetAvailable(assetType: AssetType, source: AssetSource): boolean {
    return this.getAssetsByName(assetType).every((name) => this.findFileSource(name) === source)
  }

  removeAssetInfo(logicalName: string): void {
    this.files.delete(logicalName)
  }

  switchAssetInfo(a: string, b: string): void {
    const record = this.files.get(a)
    this.replaceAssetInfo(b, a)
    this.setRecord(b, record)
  }

  replaceAssetInfo(sourceName: string, targetName: string): void {
    this.setRecord(targetName, this.files.get(sourceName))
  }

  /** The file leaves the publication until that is prepared again. */
  deleteAssetFile(logicalName: string): void {
    this.files.delete(logicalName)
    this.mapper.removeAssetFile(logicalName)
  }

  /** Not before it is needed: a long book has thousands of files, and its text waits for three. */
  private compare(): Comparison {
    this.comparison ??= compareFileMaps(
      this.id,
      this.mapper,
      new AssetMapper(this.newestMap),
      this.contentsTables,
    )
    return this.comparison
  }

  private findRecord(logicalName: string): FileRecord {
    if (this.comparison) return this.comparison.files.get(logicalName) ?? emptyRecord
    return {
      hash: this.mapper.getResource(logicalName) ?? '',
      externalPublicationId: this.mapper.getResourceExternalPublicationId(logicalName),
    }
  }

  private findFileSource(logicalName: string): AssetSource | undefined {
    const hash = this.getFileRealFileName(logicalName)
    return hash ? findSource(this.contentsTables, hash) : undefined
  }

  private setRecord(logicalName: string, record: FileRecord | undefined): void {
    if (record) this.files.set(logicalName, record)
    else this.files.delete(logicalName)
  }
}
