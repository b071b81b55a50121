// The build puts the deployment named in CLIENT_CONFIG in this file's place.
import deployment from '@/core/configuration/sampleDeployment.json'
import type { Brand } from '@/core/constants/application/Brands'

export type ClientConfig = Omit<typeof deployment, 'brand'> & { brand: Brand }

const pageOrigin = typeof location === 'undefined' ? '' : location.origin

/** What one deployment sets. Addresses in it that begin with "/" lie on the server that the page came from. */
export const ClientConfig = JSON.parse(JSON.stringify(deployment), (_key, value: unknown) =>
  typeof value === 'string' && value.startsWith('/') ? pageOrigin + value : value,
) as ClientConfig
