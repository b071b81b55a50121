// The build puts the deployment named in CLIENT_CONFIG in this file's place.
import deployment from '@/core/configuration/sampleDeployment.json'
import type { Brand } from '@/core/constants/application/Brands'

export interface Release {
  /** The commit. */
  revision: string
  version: string
  build_number: string
  build_date: string
}

/** Written in by the build. */
declare const __RELEASE__: Release

export type ClientConfig = Omit<typeof deployment, 'brand' | 'firstPage'> & { brand: Brand } & Release

const pageOrigin = typeof location === 'undefined' ? '' : location.origin

/** What one deployment sets. Addresses in it that begin with "/" lie on the server that the page came from. */
export const ClientConfig = JSON.parse(
  JSON.stringify({ ...deployment, ...__RELEASE__ }),
  (_key, value: unknown) => (typeof value === 'string' && value.startsWith('/') ? pageOrigin + value : value),
) as ClientConfig
