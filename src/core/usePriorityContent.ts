import { onScopeDispose } from 'vue'
import { priorityContent } from '@/core/priorityContent'
import { whenVisibleImagesLoaded } from '@/core/whenVisibleImagesLoaded'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** For what a page is opened for: it has come when the pictures in view have, too. Whoever leaves holds up nothing. */
export function usePriorityContent(): (content: Promise<unknown>) => void {
  const leaving = PromiseUtils.createDeferred()
  onScopeDispose(leaving.resolve)
  return (content) =>
    priorityContent.add(Promise.race([content.then(whenVisibleImagesLoaded), leaving.promise]))
}
