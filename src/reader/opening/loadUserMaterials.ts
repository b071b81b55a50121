import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'

const logger = getLogger('PublicationLogicService')

/** Loads the notes, bookmarks and study materials of the open publication. */
export async function loadUserMaterials(store: AppStore): Promise<void> {
  const { getters } = store
  const bookId = getters['OpenParameterStore/getPublicationId']
  const meta = getters['PublicationStore/getMeta'](bookId)
  const reqParams = getters['MaterialsStore/getReqParams']
  if (!meta || !reqParams?.bookId) return
  try {
    await store.dispatch('MaterialsStore/initMaterials', {
      paraNum: meta.paragraphsNumber,
      appMode: getters['ContextStore/appModeGetter'],
      reqParams,
    })
    const styles = { styleContainer: document.head, bookId }
    await store.dispatch('AnnotationsStore/injectAnnotationStyles', styles)
    await store.dispatch('BookmarkStore/injectBookmarkStyles', styles)
  } catch (error) {
    logger.error(`get error on load user materials error: ${error}`)
  }
}
