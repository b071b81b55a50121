import type { Router } from 'vue-router'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import type { AppStore } from '@/core/readerStore'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { InTextRangeLocator } from '@/reader/text/LocatorModel'

const { TOOLBAR_HEIGHT, PROGRESS_TOOLBAR_HEIGHT } = ReaderLayoutConstants

/** Opens the book at an annotation or bookmark, in the middle of the window. Does nothing if the passage is visible. */
export async function goToPassage(
  store: AppStore,
  router: Router,
  { start, end }: Pick<AnnotationMaterial, 'start' | 'end'>,
): Promise<void> {
  const { getters } = store
  if (getters['ProgressStore/isInsideReadingArea'](start)) return
  // `openPublication` also accepts a range as `paragraphId`.
  const paragraphId = new InTextRangeLocator(start, end).serialize()
  await store.dispatch('PlaybackStore/pause')
  await PublicationNavigateLogicService.openPublication(store, router, {
    paragraphId,
    // True if the book was already opened at this passage, and the user has scrolled away since.
    openSamePara: getters['OpenParameterStore/getParaId'] === paragraphId,
    openOffset: -Math.round(innerHeight / 2 - TOOLBAR_HEIGHT - PROGRESS_TOOLBAR_HEIGHT),
  })
}
