import { AssetFileNames } from '@/core/constants/files/AssetFileNames'

/** The map alone keeps its name when its content changes, so no cache may answer. */
export const createServerMapPath = (publicationId: string): string =>
  `${publicationId}/${AssetFileNames.fileMapName}?_=${Date.now()}`
