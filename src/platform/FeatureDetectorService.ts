import { deleteDB, openDB } from 'idb'
import { getLogger } from '@/core/logging/Logger'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { fileSystem } from '@/platform/fileSystem'

export interface Detections {
  filesystem: boolean
  indexDB: boolean
  hasTouchEvents: boolean
}

/** If `init` takes longer, `getDetections` rejects. */
const INIT_TIMEOUT_MS = 100_000
/** Long enough for a slow device: if the test fails, nothing is stored until the page is loaded again. */
const DATABASE_TEST_TIMEOUT_MS = 3000
/** In bytes. In its private windows, Safari offers less storage than this. */
const MIN_QUOTA_OF_NORMAL_WINDOW = 1_200_000_000

const logger = getLogger('FeatureDetectorService')
const detections = PromiseUtils.createAutoDropDefer<Detections>(
  INIT_TIMEOUT_MS,
  'wait init FeatureDetectorService',
)
// Avoids an "unhandled rejection" error if nothing has requested the detections.
detections.promise.catch(() => undefined)

const openTestDatabase = async (): Promise<void> => (await openDB('test')).close()

// Starts while the application is still loading, because opening the first database can take long.
const isDatabaseUsable = openTestDatabase().then(
  () => true,
  () => false,
)

/** Returns false if the test takes too long. */
async function passesInTime(test: Promise<boolean>): Promise<boolean> {
  const result = await Promise.race([test, PromiseUtils.wait(DATABASE_TEST_TIMEOUT_MS)])
  if (result === undefined) {
    logger.warn(`wait ${DATABASE_TEST_TIMEOUT_MS}ms for test indexeddb set false as default.`)
  }
  return result ?? false
}

/** Whether a database can store files. In a private window of Safari, it cannot. */
async function canStoreFilesInDatabase(): Promise<boolean> {
  const name = 'testFiles'
  const database = await openDB(name, 1, { upgrade: (opened) => void opened.createObjectStore(name) })
  try {
    await database.put(name, new Blob(['x']), 'x')
    return true
  } catch {
    return false
  } finally {
    database.close()
    deleteDB(name).catch(() => undefined)
  }
}

/** Detects private windows of Safari. They accept data, but lose it when they are closed. */
async function isPrivateSafari(): Promise<boolean> {
  if (!navigator.userAgent.includes('Safari') || navigator.userAgent.includes('Chrome')) return false
  try {
    // If this fails, the window counts as private.
    await openTestDatabase()
    // Safari has `estimate` since version 17.
    const storage = navigator.storage as Partial<StorageManager> | undefined
    if (!storage?.estimate) return !(await passesInTime(canStoreFilesInDatabase()))
    const { quota } = await storage.estimate()
    return quota !== undefined && quota < MIN_QUOTA_OF_NORMAL_WINDOW
  } catch (error) {
    logger.warn('Error checking private mode:', error)
    return true
  }
}

/** Detects which kinds of storage the browser supports, and whether the device has a touch screen. */
export const FeatureDetectorService = {
  async init(): Promise<void> {
    const [isPrivate, filesystem, indexDB] = await Promise.all([
      isPrivateSafari(),
      fileSystem.isUsable(),
      passesInTime(isDatabaseUsable),
    ])
    detections.resolve({
      filesystem: filesystem && !isPrivate,
      indexDB: indexDB && !isPrivate,
      hasTouchEvents: 'ontouchstart' in window || navigator.maxTouchPoints > 0,
    })
  },
  getDetections: (): Promise<Detections> => detections.promise,
  /**
   * Whether files can be stored. Unlike `getDetections`, this is also true in private windows, which lose the files.
   */
  filesystem: (): Promise<boolean> => fileSystem.isUsable(),
}
