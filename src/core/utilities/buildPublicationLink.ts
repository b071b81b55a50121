import { Brands } from '@/core/constants/application/Brands'

export interface PublicationLinkParts {
  clientUrl: string
  identifier: string
  /** "" for whoever must not be named. */
  userId: string
  brand: string
}

/** The address of a publication in the web client; parameters can be appended as they are. */
export const buildPublicationLink = ({
  clientUrl,
  identifier,
  userId,
  brand,
}: PublicationLinkParts): string =>
  `${clientUrl}${identifier}/?${brand === Brands.QOR && userId ? `uid=${userId}&` : ''}`
