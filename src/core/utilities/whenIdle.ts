import { awaitedContent } from '@/core/awaitedContent'
import { idleMoment } from '@/core/utilities/idleMoment'

/** Resolves when the page has shown what it was asked for and has nothing to do. */
export async function whenIdle(): Promise<void> {
  await awaitedContent.hasCome()
  await idleMoment()
}
