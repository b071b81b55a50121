import { isUnsafeName } from '@/core/utilities/isUnsafeName'

/** Returns the covers, or undefined if one of the file names could lead out of the publication's folder. */
export const parseCovers = (covers?: Record<string, string> | null): Record<string, string> | undefined =>
  Object.values(covers ?? {}).some(isUnsafeName) ? undefined : (covers ?? undefined)
