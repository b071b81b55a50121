import type { Context } from '@/core/configuration/Context'
import { HttpClient } from '@/data/HttpClient'
import { isNewerVersion } from '@/layouts/updates/isNewerVersion'
import { UpdateEvents, type UpdateEvent } from '@/layouts/updates/UpdateEvents'

/** The server's answer; a store version is missing until the store has one. */
interface LatestVersions {
  buildnumber?: number | string
  iosVersion?: string
  androidVersion?: string
}

export function hasNewerVersion(
  latest: LatestVersions,
  own: Pick<Context['parameters'], 'version' | 'build_number'>,
  os: string,
): boolean {
  const storeVersion = { iOS: latest.iosVersion, Android: latest.androidVersion }[os]
  if (storeVersion) return isNewerVersion(storeVersion, own.version)
  return parseInt(String(latest.buildnumber), 10) > parseInt(own.build_number, 10)
}

/** Asks the server whether the phone application has become old. */
export async function fetchUpdateEvent({ serverUrl, parameters }: Context, os: string): Promise<UpdateEvent> {
  const { data } = await HttpClient.get<LatestVersions>(`${serverUrl}rest/info`)
  return hasNewerVersion(data, parameters, os)
    ? UpdateEvents.UPDATE_DOWNLOADED
    : UpdateEvents.UPDATE_NOT_AVAILABLE
}
