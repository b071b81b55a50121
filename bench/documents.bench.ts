/*
 * Measures how fast notes load and merge, how many requests repeated saves cause, how many
 * documents a new device replicates, and how much database code the first page loads. The first
 * three figures come from functions that the browser imports and runs in the opened page, while
 * the others come from a back end with one new device and from scripts fetched by the test
 * process. They are gathered one after another and handed to checkLimits together, each with its
 * own limit.
 */
import { test } from 'vitest'
import { useDocumentsPage } from '../journeys/documents/useDocumentsPage'
import { useApplication } from '../journeys/support/useApplication'
import { waitForSync } from '../journeys/documents/waitForSync'
import { checkLimits } from './support/checkLimits'
import { usePage } from './support/usePage'

const modulePath = '/bench/documents/measureDocuments.ts'
/** A text that occurs only in the script of the document database. */
const databaseText = 'Document must be a JSON object'

const openPage = usePage(modulePath)
const documents = useDocumentsPage()
const application = useApplication()

/** Fetches the scripts that index.html loads, and everything that they import statically. */
async function fetchFirstScripts(): Promise<string[]> {
  const read = async (url: URL) => (await fetch(url)).text()
  const page = await read(new URL(application.url))
  const found = [...page.matchAll(/(?:src|href)="([^"]+\.js)"/g)]
  const urls = found.map(([, path = '']) => new URL(path, application.url))
  const scripts = new Map<string, string>()
  // The loop also visits the addresses that are pushed onto the array while it runs, so imports of
  // imports are followed. The map of known addresses ends the loop when scripts import each other.
  for (const url of urls) {
    if (scripts.has(url.href)) continue
    const script = await read(url)
    scripts.set(url.href, script)
    // Only relative specifiers match. A dynamic `import("./x.js")` doesn't, because a parenthesis
    // can't stand between `import` and the quote.
    const imports = script.matchAll(/(?:^|;)import(?:[^'"`();]*from)?["'](\.[^"']+)["']/g)
    urls.push(...[...imports].map(([, path = '']) => new URL(path, url)))
  }
  return [...scripts.values()]
}

/** Counts the documents that a new device receives by replication after it has loaded the initial data. */
async function countReplicatedDocuments(): Promise<number> {
  const backEnd = await documents.startBackEnd()
  const session = await backEnd.server.call('signInSampleUser')
  const device = await backEnd.openDevice()
  // The listener is requested before signing in and awaited only afterwards, since an event that
  // fired before it was registered would leave the test waiting.
  const syncFinished = device.page.evaluate(
    () => new Promise<unknown>((resolve) => window.documents.agentService.on('start_sync_finished', resolve)),
  )
  await device.signIn(session, { startWithInitData: true })
  await syncFinished
  await waitForSync(backEnd, session, [device])
  return device.page.evaluate(() => window.documents.updateCount)
}

test('loading, merging and saving documents is fast, and the first page loads no code of the document database', async () => {
  const page = await openPage()
  const runMeasurement = (call: string): Promise<number> =>
    page.evaluate(`import('${modulePath}').then((module) => module.${call})`)
  const databaseScripts = (await fetchFirstScripts()).filter((script) => script.includes(databaseText))
  checkLimits([
    [
      'Time to load the notes of a book with 2,000 notes, relative to plain database requests',
      await runMeasurement('measureMaterialsLoading(2000)'),
      2,
    ],
    [
      'Time to merge two versions with 5,000 notes, relative to JSON.stringify',
      await runMeasurement('measureDocumentMerging(5000)'),
      3,
    ],
    ['Requests to save the same key 100 times', await runMeasurement('countSaveRequests(100)'), 2],
    [
      'Documents that a new device receives in addition to the initial data',
      await countReplicatedDocuments(),
      0,
    ],
    [
      'Bytes of scripts with the document database that the first page loads',
      databaseScripts.join('').length,
      0,
    ],
  ])
})
