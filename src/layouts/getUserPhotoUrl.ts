import type { ReadStore } from '@/core/store'

/** Its address, as long as the server can be asked for it. */
export function getUserPhotoUrl(
  { getters }: ReadStore,
  fileHash = getters['UserStore/getUserPhotoHash'],
): string | undefined {
  const isReachable = getters['ContextStore/isOnline'] && getters['ContextStore/isServicesReady']
  return isReachable && fileHash ? getters['UserStore/getUserPhoto'](fileHash) : undefined
}
