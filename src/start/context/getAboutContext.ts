import type { Configuration } from '@/core/configuration/BuiltInConfiguration'
import type { Brand } from '@/core/constants/application/Brands'
import { formatDate } from '@/core/utilities/formatDate'

/** The version and logo of the application. Sent to the server, so the names of the fields are fixed. */
export interface AboutContext {
  iconName: `ico-logo-${Brand}`
  version: string
  buildNumber: string
  buildVersion: string
  buildDate: string
}

export const getAboutContext = (
  { brand, version, build_number, build_date }: Configuration,
  language: string,
): AboutContext => ({
  iconName: `ico-logo-${brand}`,
  version,
  buildNumber: build_number,
  buildVersion: `${version}.${build_number}`,
  buildDate: formatDate(build_date, 'MMMM D, YYYY', language),
})
