import { AssetsManager } from '@/assets/AssetsManager'
import type { ReadStore } from '@/core/readerStore'

/**
 * Returns a URL of a paragraph's audio that can be stored or shared. The URL that the reader itself plays is only valid
 * in this session or on this device.
 */
export async function getPermanentAudioUrl(
  store: ReadStore,
  bookId: string,
  paraId: string,
): Promise<string> {
  const fileName = await AssetsManager.getRealFileName(bookId, `${paraId}.m4a`)
  return new URL(`${store.getters['ContextStore/getServerUrl']}files/${bookId}/${fileName}`, document.baseURI)
    .href
}
