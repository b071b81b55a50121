import { AssetFileNames } from '@/core/constants/files/AssetFileNames'

/**
 * Creates the path of a publication's file map on the server. The time in the query keeps browsers from using a cached
 * version. Other files don't need this, because they get a new name when they change.
 */
export const createRemoteFileMapPath = (publicationId: string): string =>
  `${publicationId}/${AssetFileNames.fileMapName}?_=${Date.now()}`
