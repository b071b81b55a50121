import { AssetsManager } from '@/assets/AssetsManager'
import type { ReadStore } from '@/core/readerStore'

/**
 * The lasting address of a paragraph's sound, for what is kept or leaves the application. The one that plays
 * belongs to a session, or to a file on this device.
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
