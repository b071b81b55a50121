import { getSelectionsCount } from '@/library/records/getSelectionsCount'
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'

/** A compilation of the user. */
export class CompilationRecord extends PublicationRecord {
  declare items: unknown[]

  constructor(source: RawPublication) {
    const items = Array.isArray(source.items) ? source.items.filter(Boolean) : []
    super({
      audio: source.audio ?? false,
      isShared: source.isShared,
      assetsSource: source.assetsSource,
      default: source.default,
      isContentDownloaded: source.isContentDownloaded ?? false,
      isAudioDownloaded: source.isAudioDownloaded ?? false,
      createdAt: source.createdAt,
      id: source.id ?? '',
      items,
      map: source.map,
      modifiedAt: source.modifiedAt,
      selectionsCount: getSelectionsCount(items),
      slug: source.slug ?? '',
      description: source.description,
      title: source.title,
      type: source.type ?? 'Compilation',
      wordsCount: source.wordsCount,
      coverFileName: source.coverFileName ?? '',
    })
  }
}
