import { onScopeDispose } from 'vue'
import { priorityContent } from '@/core/priorityContent'
import { whenVisibleImagesLoaded } from '@/core/whenVisibleImagesLoaded'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/**
 * Returns a function that adds the main content of a page to `priorityContent`, and the images that are visible once
 * it has loaded. When the user leaves the page, nothing waits for this content any longer.
 */
export function usePriorityContent(): (content: Promise<unknown>) => void {
  const pageLeft = PromiseUtils.createDeferred()
  onScopeDispose(pageLeft.resolve)
  return (content) =>
    priorityContent.add(Promise.race([content.then(whenVisibleImagesLoaded), pageLeft.promise]))
}
