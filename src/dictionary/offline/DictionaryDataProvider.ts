import { AssetsManager } from '@/assets/AssetsManager'
import { DictionaryFiles } from '@/dictionary/offline/DictionaryFiles'

/** Dictionaries lie on the device as publications. */
export class DictionaryDataProvider extends DictionaryFiles {
  constructor() {
    super(AssetsManager.readFile, AssetsManager.readFileByChunk)
  }
}
