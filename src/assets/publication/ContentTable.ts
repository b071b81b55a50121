import type { AssetInfo } from '@/assets/publication/AssetInfo'
import type { AssetSource } from '@/core/constants/files/AssetSources'

export interface ContentTableFile {
  date: string
  /** The names under which the files are stored, usually their hashes. */
  files: string[]
  size: number
  version: string
  source: AssetSource
}

/** Lists the files of a publication that one source contains. Stored as "libraryManifest.json". */
export class ContentTable {
  private files = new Set<string>()
  private size = 0
  private date = ''
  private version = ''

  constructor(
    content: Partial<ContentTableFile>,
    readonly source: AssetSource,
  ) {
    this.replaceContent(content)
  }

  /** Replaces the content in place, so that every object with a reference to this table sees the change. */
  replaceContent({ files, size = 0, date = '', version = '' }: Partial<ContentTableFile>): void {
    this.files = new Set(files)
    this.size = size
    this.date = date
    this.version = version
  }

  hasFile(storedName: string): boolean {
    return this.files.has(storedName)
  }

  addFile(storedName: string, size: number): void {
    if (this.files.has(storedName)) return
    this.files.add(storedName)
    this.size += size
  }

  removeFile(storedName: string, size: number): void {
    if (this.files.delete(storedName)) this.size -= size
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
