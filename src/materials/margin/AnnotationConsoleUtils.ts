import { getLogger } from '@/core/logging/Logger'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { AppStore } from '@/core/readerStore'
import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { extractContent } from '@/reader/text/paragraphText'
import { collectWordsStableOffsets } from '@/reader/text/stableOffsets'

/** In ms. */
const PAUSE_BETWEEN_NOTES = 2000

const logger = getLogger('AnnotationConsoleUtils')

/** Returns the ranges of the first words of a rendered paragraph. With a count of 0, returns those of all its words. */
function listWordRanges(paraId: string, count = 0): InTextRangeLocator[] {
  const paragraph = document.getElementById(paraId)
  if (!paragraph) return []
  const id = paraId.replace('para_', '')
  const words = collectWordsStableOffsets(extractContent(paragraph))
  return words
    .slice(0, count || undefined)
    .map(([start, end]) => new InTextRangeLocator(new InTextLocator(id, start), new InTextLocator(id, end)))
}

const getDefaultCategoryId = ({ getters }: AppStore): number =>
  getters['CategoriesStore/getDefaultCategory'].id

/** Functions for the browser console. They create and delete many notes, to test the margin. */
export const AnnotationConsoleUtils = {
  /** Creates a note for each word, one after the other. */
  async createNoteFromParaOneByOne(store: AppStore, paraId: string, count?: number): Promise<void> {
    const note = 'auto-generated-by-one'
    for (const locator of listWordRanges(paraId, count)) {
      const values = { locator, categoryId: getDefaultCategoryId(store), note }
      try {
        await store.dispatch('AnnotationsStore/processAddAnnotation', values)
      } catch (error) {
        logger.error((error as Error).stack)
      }
      await PromiseUtils.wait(PAUSE_BETWEEN_NOTES)
    }
  },
  /** Creates a note for each word, all at the same time. */
  async createNoteFromParaAtMoment(store: AppStore, paraId: string, count?: number): Promise<void> {
    const note = 'auto-generated-at-the-moment'
    const annotations = await Promise.all(
      listWordRanges(paraId, count).map((locator) =>
        store.dispatch('AnnotationsStore/buildAnnotation', {
          locator,
          categoryId: getDefaultCategoryId(store),
          note,
        }),
      ),
    )
    await store.dispatch('AnnotationsStore/addAnnotations', { annotations })
  },
  deleteNoteFromPara: (store: AppStore, paragraphId: string): Promise<void> =>
    store.dispatch('AnnotationsStore/deleteAllAnnotationFromPara', { paragraphId }),
}
