import { getSelectionsCount } from '@/library/records/getSelectionsCount'
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'

/** A collection of excerpts that the user has put together. */
export class CompilationRecord extends PublicationRecord {
  declare items: unknown[]

  constructor(source: RawPublication) {
    super(source.id ?? '', source.type ?? 'Compilation')
    this.audio = source.audio ?? false
    this.isShared = source.isShared
    this.authorId = source.authorId
    this.sharingUrl = source.sharingUrl
    this.assetsSource = source.assetsSource
    this.default = source.default
    this.isContentDownloaded = source.isContentDownloaded ?? false
    this.isAudioDownloaded = source.isAudioDownloaded ?? false
    this.createdAt = source.createdAt
    this.items = Array.isArray(source.items) ? source.items.filter(Boolean) : []
    this.map = source.map
    this.modifiedAt = source.modifiedAt
    this.selectionsCount = getSelectionsCount(this.items)
    this.slug = source.slug ?? ''
    this.description = source.description
    this.title = source.title
    this.wordsCount = source.wordsCount
    this.coverFileName = source.coverFileName ?? ''
  }
}
