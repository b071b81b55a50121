import { test } from 'vitest'
import { useDocuments } from '../journeys/documents/useDocuments'
import { useApplication } from '../journeys/support/useApplication'
import { inStep } from '../journeys/documents/inStep'
import { report } from './support/report'
import { usePage } from './support/usePage'

const measuring = '/bench/documents/measureDocuments.ts'
/** A message that only the document database has. */
const databaseMark = 'Document must be a JSON object'

const openPage = usePage(measuring)
const documents = useDocuments()
const application = useApplication()

/** The scripts that the host page names, with all that they import before they run. */
async function readFirstScripts(): Promise<string[]> {
  const read = async (url: URL) => (await fetch(url)).text()
  const page = await read(new URL(application.address))
  const found = [...page.matchAll(/(?:src|href)="([^"]+\.js)"/g)]
  const waiting = found.map(([, path = '']) => new URL(path, application.address))
  const scripts = new Map<string, string>()
  for (const url of waiting) {
    if (scripts.has(url.href)) continue
    const script = await read(url)
    scripts.set(url.href, script)
    const imports = script.matchAll(/(?:^|;)import(?:[^'"`();]*from)?["'](\.[^"']+)["']/g)
    waiting.push(...[...imports].map(([, path = '']) => new URL(path, url)))
  }
  return [...scripts.values()]
}

/** Documents that replication brings to a new device, which has begun with those of the server. */
async function countArrivals(): Promise<number> {
  const room = await documents.openRoom()
  const session = await room.server.call('signInReader')
  const device = await room.openDevice()
  const isCaughtUp = device.page.evaluate(
    () => new Promise<unknown>((resolve) => window.documents.agentService.on('start_sync_finished', resolve)),
  )
  await device.signIn(session, { startWithInitData: true })
  await isCaughtUp
  await inStep(room, session, [device])
  return device.page.evaluate(() => window.documents.arrivals)
}

test('the documents of a user', async () => {
  const page = await openPage()
  const run = (call: string): Promise<number> =>
    page.evaluate(`import('${measuring}').then((module) => module.${call})`)
  const databaseScripts = (await readFirstScripts()).filter((script) => script.includes(databaseMark))
  report([
    ['A book with 2,000 notes opened, against bare reads', await run('measureReading(2000)'), 2],
    ['Two versions with 5,000 notes joined, against JSON.stringify', await run('measureJoining(5000)'), 3],
    ['Requests for 100 saves of one key', await run('countSaveRequests(100)'), 2],
    ['Documents replicated to a new device after the dumps', await countArrivals(), 0],
    ['Bytes of the document database in the first scripts', databaseScripts.join('').length, 0],
  ])
})
