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

/** The contents tables are searched for a file in this order of their sources. */
const TABLE_ORDER: AssetSource[] = [
  AssetSources.SD_CARD,
  AssetSources.FS,
  AssetSources.LOCAL_DB,
  AssetSources.REMOTE,
]

const emptyRecord: FileRecord = { hash: '', externalPublicationId: '' }

/**
 * One version of a publication. Knows from which source each of its files is read, and what an update to the newest
 * version would change.
 */
export class PublicationTrackingItem {
  readonly isAudioPublication: boolean
  readonly mapper: AssetMapper
  /**
   * The files that each source contains. The tables change while files are downloaded and deleted, so the methods of
   * this class can return another source each time.
   */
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

  /** By logical name. Also contains the names that only the newest version has, with an empty hash. */
  get files(): Map<string, FileRecord> {
    return this.getComparison().files
  }

  get updateInfo(): AssetUpdateInfo {
    return this.getComparison().updateInfo
  }

  createNewestItem(): PublicationTrackingItem {
    return new PublicationTrackingItem(this.id, this.newestMap, this.newestMap, this.contentsTables)
  }

  /** Number of logical names whose files are on the device. Two names can share one stored file. */
  get progress(): number {
    // A plain loop, because this runs after each downloaded file, and long books have thousands of files.
    let count = 0
    for (const { hash } of this.files.values()) {
      const source = hash && findSource(this.contentsTables, hash)
      if (source === AssetSources.FS || source === AssetSources.SD_CARD) count += 1
    }
    return count
  }

  /** Returns the path in the folder of this publication. `storedName` is usually a hash, not a logical name. */
  createFilePath(storedName: string): string {
    return `${this.id}/${storedName}`
  }

  /** Returns the path of a file in this source, or undefined for SD cards, which are no longer supported. */
  createAssetFilePathBySource(logicalName: string, source: AssetSource): string | undefined {
    if (source === AssetSources.REMOTE) return this.createDownloadFilePath(logicalName)
    const isInOwnFolder = source === AssetSources.FS || source === AssetSources.LOCAL_DB
    return isInOwnFolder ? this.createFilePath(this.getFileRealFileName(logicalName)) : undefined
  }

  /** Returns the source and the path of a file. Throws if this version does not contain the file. */
  locateFile(logicalName: string): FileAccess {
    const source = this.findFileSource(logicalName)
    const path = source && this.createAssetFilePathBySource(logicalName, source)
    if (source && path) return { path, source }
    const message = `Did not get file source by logicalName:${logicalName} in publication with id:${this.id}`
    throw Object.assign(new Error(message), { type: ErrorTypes.EMPTY_FILE_SOURCE })
  }

  /** Returns the path on the server, where a file can be stored in the folder of another publication. */
  createDownloadFilePath(logicalName: string): string {
    const { externalPublicationId, hash } = this.findRecord(logicalName)
    return `${externalPublicationId || this.id}/${hash}`
  }

  /** Returns whether this version contains the file. */
  hasVersionFile(logicalName: string): boolean {
    return Boolean(this.getFileRealFileName(logicalName))
  }

  /** Returns the name under which the file is stored, or '' if this version does not contain it. */
  getFileRealFileName(logicalName: string): string {
    return this.findRecord(logicalName).hash
  }

  getFileMapSource(): AssetSource {
    return this.mapper.getSourceName()
  }

  /** Returns the logical names of all files of an asset type. */
  getAssetsByName(assetType: AssetType): string[] {
    return this.mapper.getAssetsFile(assetType)
  }

  getAllFiles(): string[] {
    return [...this.files.keys()]
  }

  /** Returns the source that has all files of the type, or REMOTE if several sources have some of them. */
  getAssetSourceByName(assetType: AssetType): AssetSource {
    const [first = ''] = this.getAssetsByName(assetType)
    const source = this.findFileSource(first)
    return source && this.isAssetAvailable(assetType, source) ? source : AssetSources.REMOTE
  }

  isAssetAvailable(assetType: AssetType, source: AssetSource): boolean {
    return this.getAssetsByName(assetType).every((name) => this.findFileSource(name) === source)
  }

  // The following methods change only this object, and neither the files on the device nor the stored file map. The
  // next item that is created for the publication does not have these changes.

  /** Swaps the stored files of two logical names. */
  switchAssetInfo(firstName: string, secondName: string): void {
    const firstRecord = this.files.get(firstName)
    this.replaceAssetInfo(secondName, firstName)
    this.setRecord(secondName, firstRecord)
  }

  /** Assigns the stored file of `sourceName` to `targetName` as well. */
  replaceAssetInfo(sourceName: string, targetName: string): void {
    this.setRecord(targetName, this.files.get(sourceName))
  }

  /** Makes a file unavailable. Its asset type is then incomplete, because `getAssetsByName` still returns the name. */
  removeAssetInfo(logicalName: string): void {
    this.files.delete(logicalName)
  }

  /** Removes a file from the publication, so that its asset type is complete without it. */
  deleteAssetFile(logicalName: string): void {
    this.files.delete(logicalName)
    this.mapper.removeAssetFile(logicalName)
  }

  /**
   * Compares this version with the newest one when the result is first needed. This takes time for the thousands of
   * files of a long book, and its text can be shown without it.
   */
  private getComparison(): Comparison {
    this.comparison ??= compareFileMaps(
      this.id,
      this.mapper,
      new AssetMapper(this.newestMap),
      this.contentsTables,
    )
    return this.comparison
  }

  /**
   * Finds the record of a file. If the versions have not been compared yet, this does not compare them, because that
   * takes time. The file map then contains the same information: changes such as `switchAssetInfo` compare the versions
   * first.
   */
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
