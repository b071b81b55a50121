import { waitUntilOnline } from '@/platform/waitUntilOnline'

/** In ms. */
const MAX_PAUSE = 30_000

/**
 * Imports code for which no page waits. If that fails, tries again when the application is online again, or after 30
 * seconds.
 */
export async function importWhenOnline<Module>(load: () => Promise<Module>): Promise<Module> {
  try {
    return await load()
  } catch {
    await waitUntilOnline(MAX_PAUSE)
    return importWhenOnline(load)
  }
}
