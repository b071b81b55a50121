import type { Page } from 'playwright-core'

/** Whether the files of a publication are on the device. The file map is stored last, after all other files. */
export const isPublicationDownloaded = (page: Page, publicationId: string): Promise<boolean> =>
  page.evaluate(async (id) => {
    try {
      const publications = await (await navigator.storage.getDirectory()).getDirectoryHandle('publications')
      const folder = await publications.getDirectoryHandle(id)
      await folder.getFileHandle('publication.json')
      return true
    } catch {
      return false
    }
  }, publicationId)
