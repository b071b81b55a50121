import { priorityContent } from '@/core/priorityContent'
import { whenBrowserIdle } from '@/core/utilities/whenBrowserIdle'

/** Resolves when the main content of the page is loaded and the browser is idle. For work that can wait. */
export async function whenPageIdle(): Promise<void> {
  await priorityContent.whenLoaded()
  await whenBrowserIdle()
}
