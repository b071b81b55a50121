import { AssetsManager } from '@/assets/AssetsManager'
import { DictionaryFiles } from '@/dictionary/offline/DictionaryFiles'

/** Reads the files of downloaded dictionaries. They are stored like those of a publication. */
export class DictionaryDataProvider extends DictionaryFiles {
  constructor() {
    super(AssetsManager.readFile, AssetsManager.readFileByChunk)
  }
}
