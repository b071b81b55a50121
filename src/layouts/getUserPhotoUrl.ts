import type { ReadStore } from '@/core/store'

/** Returns undefined if the user has no photo, or if the server cannot be reached. */
export function getUserPhotoUrl(
  { getters }: ReadStore,
  fileHash = getters['UserStore/getUserPhotoHash'],
): string | undefined {
  const isServerReachable = getters['ContextStore/isOnline'] && getters['ContextStore/isServicesReady']
  return isServerReachable && fileHash ? getters['UserStore/getUserPhoto'](fileHash) : undefined
}
