import type { AssetInfo } from '@/assets/publication/AssetInfo'
import type { AssetSource } from '@/core/constants/files/AssetSources'

interface ContentTableFile {
  date: string
  files: string[]
  size: number
  version: string
  source: AssetSource
}

/** "libraryManifest.json": which files of a publication lie in one source. */
export class ContentTable {
  private readonly files: Set<string>
  private size: number
  private date: string
  private version: string

  constructor(
    content: Partial<ContentTableFile>,
    readonly source: AssetSource,
  ) {
    this.files = new Set(content.files)
    this.size = content.size ?? 0
    this.date = content.date ?? ''
    this.version = content.version ?? ''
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

  getNumberFiles(): number {
    return this.files.size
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
