import { onScopeDispose } from 'vue'
import { awaitedContent } from '@/core/awaitedContent'
import { picturesInView } from '@/core/picturesInView'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** For what a page is opened for: it has come when the pictures in view have, too. Whoever leaves holds up nothing. */
export function useAwaitedContent(): (content: Promise<unknown>) => void {
  const leaving = PromiseUtils.createDeferred()
  onScopeDispose(leaving.resolve)
  return (content) => awaitedContent.add(Promise.race([content.then(picturesInView), leaving.promise]))
}
