// The build replaces `sampleDeployment.json` with the file that the environment variable CLIENT_CONFIG names.
import deployment from '@/core/configuration/sampleDeployment.json'
import type { Brand } from '@/core/constants/application/Brands'

export interface Release {
  /** The hash of the commit. */
  revision: string
  version: string
  build_number: string
  build_date: string
}

/** The build replaces this name with the data of the release. */
declare const __RELEASE__: Release

/** The build removes `firstPage`, because only the About page needs it. */
export type ClientConfig = Omit<typeof deployment, 'brand' | 'firstPage'> & { brand: Brand } & Release

const pageOrigin = typeof location === 'undefined' ? '' : location.origin

/** The configuration of this deployment. URLs that begin with "/" are completed with the origin of the page. */
export const ClientConfig = JSON.parse(
  JSON.stringify({ ...deployment, ...__RELEASE__ }),
  (_key, value: unknown) => (typeof value === 'string' && value.startsWith('/') ? pageOrigin + value : value),
) as ClientConfig
