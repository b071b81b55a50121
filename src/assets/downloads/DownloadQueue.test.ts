import { afterEach, expect, test } from 'vitest'
import { DownloadQueue } from '@/assets/downloads/DownloadQueue'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'

afterEach(() => DownloadQueue.keepOnly(() => false))

test('adding a download to the queue keeps the downloads that another tab has just added', () => {
  DownloadQueue.putFileInQueue('first')
  const { storageKey } = UnifiedSettingService.getGroup('downloadInfo')
  LocalStorageJson.set(storageKey, { queue: [{ publicationId: 'first' }, { publicationId: 'other-tab' }] })
  DownloadQueue.putFileInQueue('last')
  expect(DownloadQueue.getQueue().map(({ publicationId }) => publicationId)).toEqual([
    'first',
    'other-tab',
    'last',
  ])
})
