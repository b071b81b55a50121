import type { Context } from '@/core/configuration/Context'
import { HttpClient } from '@/data/HttpClient'
import { isNewerVersion } from '@/layouts/updates/isNewerVersion'
import { UpdateEvents, type UpdateEvent } from '@/layouts/updates/UpdateEvents'

/** The server's response. The version in an app store is missing or empty until the application is published there. */
interface LatestVersions {
  buildnumber?: number | string
  iosVersion?: string
  androidVersion?: string
}

export function hasNewerVersion(
  latest: LatestVersions,
  current: Pick<Context['parameters'], 'version' | 'build_number'>,
  os: string,
): boolean {
  const storeVersion = { iOS: latest.iosVersion, Android: latest.androidVersion }[os]
  if (storeVersion) return isNewerVersion(storeVersion, current.version)
  return parseInt(String(latest.buildnumber), 10) > parseInt(current.build_number, 10)
}

/** Asks the server whether there is a newer version of the phone application. */
export async function checkForNewerVersion(
  { serverUrl, parameters }: Context,
  os: string,
): Promise<UpdateEvent> {
  const { data } = await HttpClient.get<LatestVersions>(`${serverUrl}rest/info`)
  return hasNewerVersion(data, parameters, os)
    ? UpdateEvents.UPDATE_DOWNLOADED
    : UpdateEvents.UPDATE_NOT_AVAILABLE
}
