import type { FileAccess } from '@/assets/files/FilesHandling'
import { AssetMapper } from '@/assets/publication/AssetMapper'
import type { AssetUpdateInfo } from '@/assets/publication/AssetUpdateInfo'
import { compareFileMaps, type FileRecord, findSource } from '@/assets/publication/compareFileMaps'
import type { ContentTable } from '@/assets/publication/ContentTable'
import type { FileMap } from '@/assets/publication/FileMap'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetFileNames } from '@/core/constants/files/AssetFileNames'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'

const TABLE_ORDER: AssetSource[] = [
  AssetSources.SD_CARD,
  AssetSources.FS,
  AssetSources.LOCAL_DB,
  AssetSources.REMOTE,
]

const emptyRecord: FileRecord = { hash: '', source: '', externalPublicationId: '' }

/** Where each file of a publication lies right now, and what a newer version would change. */
export class PublicationTrackingItem {
  readonly files: Map<string, FileRecord>
  readonly isAudioPublication: boolean
  readonly updateInfo: AssetUpdateInfo
  mapper: AssetMapper
  updateMapper?: AssetMapper
  contentsTables: ContentTable[]
  progress: number

  constructor(
    readonly id: string,
    readMap: FileMap,
    updateMap: FileMap,
    tables: ContentTable[],
  ) {
    this.mapper = new AssetMapper(readMap)
    this.updateMapper = new AssetMapper(updateMap)
    this.contentsTables = tables.toSorted(
      (a, b) => TABLE_ORDER.indexOf(a.source) - TABLE_ORDER.indexOf(b.source),
    )
    const comparison = compareFileMaps(id, this.mapper, this.updateMapper, this.contentsTables)
    this.files = comparison.files
    this.progress = comparison.progress
    this.updateInfo = comparison.updateInfo
    this.isAudioPublication = [AssetTypes.AUDIO, AssetTypes.ALIGNMENT].every(
      (type) => this.getAssetsByName(type).length > 0,
    )
  }

  createFileMapPath(): string {
    return this.createFilePath(AssetFileNames.fileMapName)
  }

  createContentsTablePath(): string {
    return this.createFilePath(AssetFileNames.contentsTable)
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
    const { hash, source } = this.files.get(logicalName) ?? emptyRecord
    const path = hash && source && this.createAssetFilePathBySource(logicalName, source)
    if (source && path) return { path, source }
    const message = `Did not get file source by logicalName:${logicalName} in publication with id:${this.id}`
    throw Object.assign(new Error(message), { type: ErrorTypes.EMPTY_FILE_SOURCE })
  }

  createAssetFilePath(logicalName: string): string {
    return this.locateFile(logicalName).path
  }

  createDownloadFilePath(logicalName: string): string {
    const { externalPublicationId, hash } = this.files.get(logicalName) ?? emptyRecord
    return `${externalPublicationId || this.id}/${hash}`
  }

  hasVersionFile(logicalName: string): boolean {
    return Boolean(this.getFileRealFileName(logicalName))
  }

  getFileRealFileName(logicalName: string): string {
    return this.files.get(logicalName)?.hash ?? ''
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
    const source = this.files.get(first)?.source
    return source && this.isAssetAvailable(assetType, source) ? source : AssetSources.REMOTE
  }

  getAssetSourceByLogicalName(logicalName: string): AssetSource {
    return findSource(this.contentsTables, this.getFileRealFileName(logicalName))
  }

  isAssetAvailable(assetType: AssetType, source: AssetSource): boolean {
    return this.getAssetsByName(assetType).every((name) => this.files.get(name)?.source === source)
  }

  setFileHash(logicalName: string, hash: string): void {
    this.changeRecord(logicalName, { hash })
  }

  setAssetFileSource(logicalName: string, source: AssetSource): void {
    this.changeRecord(logicalName, { source })
  }

  setAssetExternalPublicationId(logicalName: string, externalPublicationId: string): void {
    this.changeRecord(logicalName, { externalPublicationId })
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

  useUpdateMapper(): void {
    if (this.updateMapper) this.mapper = this.updateMapper
    this.updateMapper = undefined
  }

  findContentsTableBySource(source: AssetSource): ContentTable | undefined {
    return this.contentsTables.find((table) => table.source === source)
  }

  updateContentTable(logicalName: string, source: AssetSource, size: number): void {
    const table = this.findContentsTableBySource(source)
    table?.addFile(this.getFileRealFileName(logicalName), size)
    table?.updateAssetInfo(this.mapper.getAssetInfo())
  }

  removeFromContentTable(logicalName: string, source: AssetSource, size: number): void {
    this.removeFromContentTableByFileHash(this.getFileRealFileName(logicalName), source, size)
  }

  removeFromContentTableByFileHash(hash: string, source: AssetSource, size: number): void {
    const table = this.findContentsTableBySource(source)
    table?.removeFile(hash, size)
    table?.updateAssetInfo(this.mapper.getAssetInfo())
  }

  updateContentsTables(table: ContentTable, source: AssetSource): void {
    this.contentsTables = this.contentsTables.map((old) => (old.source === source ? table : old))
  }

  calculateProgress(): void {
    this.progress = this.findContentsTableBySource(AssetSources.FS)?.getNumberFiles() ?? 0
  }

  private changeRecord(logicalName: string, change: Partial<FileRecord>): void {
    this.files.set(logicalName, { ...emptyRecord, ...this.files.get(logicalName), ...change })
  }

  private setRecord(logicalName: string, record: FileRecord | undefined): void {
    if (record) this.files.set(logicalName, record)
    else this.files.delete(logicalName)
  }
}
