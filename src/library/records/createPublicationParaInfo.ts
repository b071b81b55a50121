import type { BookMeta } from '@/library/records/PublicationMeta'

/** Where a paragraph sits, for links and reports. */
export interface PublicationParaInfo {
  id: string
  /** The paragraph as the caller names it. */
  locator: string
  paraNum: string | number
  name: string
  slug: string
  author: string
}

export const createPublicationParaInfo = (
  locator: string,
  slug: string,
  meta: BookMeta | null,
  paraNum: string | number,
): PublicationParaInfo => ({
  id: meta?.fileName ?? '',
  locator,
  paraNum,
  name: meta?.name ?? '',
  slug,
  author: meta?.author ?? '',
})
