import { type DictionaryType, DictionaryTypeEnum } from '@/core/constants/materials/DictionaryTypeEnum'
import { getLogger } from '@/core/logging/Logger'

/** The description of a dictionary. Its files are stored as a publication with the same id. */
export interface DictionaryInfo {
  id: string
  dictType: DictionaryType
  name: string
  // The server also sends these two fields. Nothing uses them.
  bookSize: number
  originalId: string | null
}

const logger = getLogger('DictionaryView')

/** The list of dictionaries that the server offers. */
export class DictionaryView {
  private readonly dicts: Record<DictionaryType, Map<string, DictionaryInfo>> = {
    [DictionaryTypeEnum.SHORT]: new Map(),
    [DictionaryTypeEnum.FULL]: new Map(),
  }

  addDict(info: DictionaryInfo): void {
    if (!Object.hasOwn(this.dicts, info.dictType)) {
      logger.error(`Get unsupported dict type ${info.dictType}`)
      return
    }
    this.dicts[info.dictType].set(info.id, info)
  }

  getDictIdsByType(dictType: DictionaryType): string[] {
    return [...this.dicts[dictType].keys()]
  }

  getAllDictIds(): string[] {
    return Object.values(this.dicts).flatMap((dicts) => [...dicts.keys()])
  }

  getDictsMeta(): Record<string, DictionaryInfo> {
    return Object.fromEntries(Object.values(this.dicts).flatMap((dicts) => [...dicts]))
  }
}
