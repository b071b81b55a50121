import { priorityContent } from '@/core/priorityContent'
import { whenBrowserIdle } from '@/core/utilities/whenBrowserIdle'

/** Resolves when the page has shown what it was asked for and has nothing to do. */
export async function whenPageIdle(): Promise<void> {
  await priorityContent.whenLoaded()
  await whenBrowserIdle()
}
