import { deleteDB, openDB } from 'idb'
import { getLogger } from '@/core/logging/Logger'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { fileSystem } from '@/platform/fileSystem'

export interface Detections {
  filesystem: boolean
  indexDB: boolean
  hasTouchEvents: boolean
}

const INIT_LIMIT = 100_000
/** A busy device needs more than a moment, and without its database nothing would be kept for the whole visit. */
const DATABASE_TEST_LIMIT = 3000
/** In a private window the browser offers less than this many bytes. */
const SMALLEST_USUAL_QUOTA = 1_200_000_000

const logger = getLogger('FeatureDetectorService')
const detected = PromiseUtils.createAutoDropDefer<Detections>(INIT_LIMIT, 'wait init FeatureDetectorService')
// Whoever asks hears of the failure; when nobody does, it is none.
detected.promise.catch(() => undefined)

const openDatabaseForTest = async (): Promise<void> => (await openDB('test')).close()

// Begins while the application still loads: the first opening can take longer than the start waits.
const databaseTest = openDatabaseForTest().then(
  () => true,
  () => false,
)

async function answersInTime(test: Promise<boolean>): Promise<boolean> {
  const inTime = await Promise.race([test, PromiseUtils.wait(DATABASE_TEST_LIMIT)])
  if (inTime === undefined) {
    logger.warn(`wait ${DATABASE_TEST_LIMIT}ms for test indexeddb set false as default.`)
  }
  return inTime ?? false
}

/** A private window refuses files in a database, and the user's documents would wait for theirs in vain. */
async function storesFiles(): Promise<boolean> {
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

/** Only this browser hides in a private window that nothing stays. */
async function isPrivateSafari(): Promise<boolean> {
  if (!navigator.userAgent.includes('Safari') || navigator.userAgent.includes('Chrome')) return false
  try {
    await openDatabaseForTest()
    // Before its version 17 it tells nobody how much room there is.
    const storage = navigator.storage as Partial<StorageManager> | undefined
    if (!storage?.estimate) return !(await answersInTime(storesFiles()))
    const { quota } = await storage.estimate()
    return quota !== undefined && quota < SMALLEST_USUAL_QUOTA
  } catch (error) {
    logger.warn('Error checking private mode:', error)
    return true
  }
}

/** Which stores of the browser can be used. */
export const FeatureDetectorService = {
  async init(): Promise<void> {
    const [isPrivate, filesystem, indexDB] = await Promise.all([
      isPrivateSafari(),
      fileSystem.isUsable(),
      answersInTime(databaseTest),
    ])
    detected.resolve({
      filesystem: filesystem && !isPrivate,
      indexDB: indexDB && !isPrivate,
      hasTouchEvents: 'ontouchstart' in window || navigator.maxTouchPoints > 0,
    })
  },
  getDetections: (): Promise<Detections> => detected.promise,
  /** Also true in private windows whose files are gone when they close. */
  filesystem: (): Promise<boolean> => fileSystem.isUsable(),
}
