import { Brands } from '@/core/constants/application/Brands'

export interface PublicationLinkParts {
  clientUrl: string
  /** The slug or the id of the publication. */
  identifier: string
  /** Empty if the link must not identify the user. Only links of the Qor edition contain it. */
  userId: string
  brand: string
}

/** Returns the URL of a publication in the web application. It ends with "?" or "&", so that parameters can follow. */
export const buildPublicationLink = ({
  clientUrl,
  identifier,
  userId,
  brand,
}: PublicationLinkParts): string =>
  `${clientUrl}${identifier}/?${brand === Brands.QOR && userId ? `uid=${userId}&` : ''}`
