import { isUnsafeName } from '@/core/utilities/isUnsafeName'

/** The stored files of a publication's covers; without any when one of them leads elsewhere. */
export const parseCovers = (covers?: Record<string, string> | null): Record<string, string> | undefined =>
  Object.values(covers ?? {}).some(isUnsafeName) ? undefined : (covers ?? undefined)
