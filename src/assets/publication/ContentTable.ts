import type { AssetInfo } from '@/assets/publication/AssetInfo'
import type { AssetSource } from '@/core/constants/files/AssetSources'

export interface ContentTableFile {
  date: string
  files: string[]
  size: number
  version: string
  source: AssetSource
}

/** "libraryManifest.json": which files of a publication lie in one source. */
export class ContentTable {
  private files = new Set<string>()
  private size = 0
  private date = ''
  private version = ''

  constructor(
    content: Partial<ContentTableFile>,
    readonly source: AssetSource,
  ) {
    this.replace(content)
  }

  /** Whoever holds the table sees the new content. */
  replace({ files, size = 0, date = '', version = '' }: Partial<ContentTableFile>): void {
    this.files = new Set(files)
    Object.assign(this, { size, date, version })
  }

  hasFile(hash: string): boolean {
    return this.files.has(hash)
  }

  addFile(hash: string, size: number): void {
    if (this.files.has(hash)) return
    this.files.add(hash)
    this.size += size
  }

  removeFile(hash: string, size: number): void {
    if (this.files.delete(hash)) this.size -= size
  }

  getFiles(): string[] {
    return [...this.files]
  }

  updateAssetInfo({ date, version }: AssetInfo): void {
    this.date = date
    this.version = version
  }

  toJson(): ContentTableFile {
    const { date, files, size, version, source } = this
    return { date, files: [...files], size, version, source }
  }
}
