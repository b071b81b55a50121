import type { Context } from '@/core/configuration/Context'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import { coverPixels, type CoverSize } from '@/core/constants/files/CoverSizes'

/** From the names of a publication's cover files to their stored files. */
export type CoverMap = Record<string, string>

let filesUrl = ''

export const AssetsManager = {
  async init({ downloadUrl }: Context): Promise<{ errors: Context['initErrors'] }> {
    filesUrl = `${downloadUrl}files/`
    return { errors: [] }
  },
  async buildBookCoverPath(
    publicationId: string,
    covers: CoverMap | undefined,
    size: CoverSize,
    _source: AssetSource,
    { fileFormat = '.webp' } = {},
  ): Promise<string> {
    return covers ? `${filesUrl}${publicationId}/${covers[`cover_${coverPixels[size]}${fileFormat}`]}` : ''
  },
}
