import type { ReadStore } from '@/core/store'

/**
 * Returns the URL of the photo with this hash, by default that of the user's saved photo. Returns undefined if there is
 * none, or if the server cannot be reached.
 */
export function getUserPhotoUrl(
  { getters }: ReadStore,
  fileHash = getters['UserStore/getUserPhotoHash'],
): string | undefined {
  const isServerReachable = getters['ContextStore/isOnline'] && getters['ContextStore/isServicesReady']
  return isServerReachable && fileHash ? getters['UserStore/getUserPhoto'](fileHash) : undefined
}
