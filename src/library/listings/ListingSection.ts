import type { PageProfile } from '@/library/listings/PageProfile'

/** A section of the page of an author or genre. Each section has a tab. */
export type ListingSection = 'books' | 'bio' | 'faq'

export function listSections({ BIO, FAQ }: PageProfile = {}): ListingSection[] {
  return ['books', ...(BIO ? (['bio'] as const) : []), ...(FAQ?.length ? (['faq'] as const) : [])]
}
