import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { ReadingRecord } from '@/progress/record/ReadingRecord'
import type { StoredPosition } from '@/progress/record/StoredPosition'

/** Copy of the user's position in local storage, for when the reading record can't be loaded or saved in time. */
interface LocalPosition extends StoredPosition {
  modifiedAt: number
  placeAt?: number
}

/** Group of the settings in local storage that contains a `LocalPosition` for each publication. */
const SETTING_GROUP = 'ReadingProgress'

export const getLocalPosition = (publicationId: string): Partial<LocalPosition> =>
  (UnifiedSettingService.getSetting(SETTING_GROUP, publicationId) as LocalPosition | undefined) ?? {}

export function saveLocalPosition(publicationId: string, { position, placeAt }: ReadingRecord): void {
  const localPosition: LocalPosition = { ...position, placeAt, modifiedAt: Date.now() }
  void UnifiedSettingService.setSetting(SETTING_GROUP, publicationId, localPosition)
}
