import type { BookMeta } from '@/library/records/PublicationMeta'

/** A paragraph and its book, for links and error reports. */
export interface PublicationParaInfo {
  id: string
  /** The locator that the caller has used for the paragraph. */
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
