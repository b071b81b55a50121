import { onScopeDispose, type Ref, watch } from 'vue'
import { awaitedContent } from '@/core/awaitedContent'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms, for the cover alone. */
const PATIENCE = 3000

/** The text, and the cover above it: what can follow them would take the line from them. */
export function useFirstScreen(
  root: Readonly<Ref<HTMLElement | null>>,
  isTextShown: Readonly<Ref<boolean>>,
): void {
  const { promise, resolve } = PromiseUtils.createDeferred()
  awaitedContent.add(promise)
  // Whoever leaves before they have come holds up nothing.
  onScopeDispose(resolve)
  watch(
    isTextShown,
    () => {
      const cover = root.value?.querySelector<HTMLImageElement>('.meta-info .book-cover-container')
      if (!cover || (cover.src && cover.complete)) return resolve()
      for (const end of ['load', 'error']) cover.addEventListener(end, () => resolve())
      setTimeout(resolve, PATIENCE)
    },
    { once: true, flush: 'post' },
  )
}
