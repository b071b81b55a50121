import type { PageProfile } from '@/library/listings/PageProfile'

/** The sections of a page, which are also its tabs. */
export type ListingSection = 'books' | 'bio' | 'faq'

export function listSections({ BIO, FAQ }: PageProfile = {}): ListingSection[] {
  return ['books', ...(BIO ? (['bio'] as const) : []), ...(FAQ?.length ? (['faq'] as const) : [])]
}
