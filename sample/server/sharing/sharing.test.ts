import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleReaders } from '../readers/addSampleReaders'
import { createSession } from '../sessions/createSession'
import { serveForTest, type ServedBackEnd } from '../testing/serveForTest'

const id = 'compilation-ovens'
const section = { type: 'Section', title: 'Warm & dry' }
const excerpt = {
  type: 'Selection',
  content: '<span class="itm-wrap">Bread &lt;b&gt; <img src=x onerror=alert(1)>',
  publication: { name: 'The Night Baker', author: 'Dorrie Vane' },
}
let server: ServedBackEnd

beforeAll(async () => {
  server = await serveForTest()
}, 60_000)
afterAll(() => server.close())

const signIn = async (): Promise<string> => (await createSession(server.services)).runId

async function share(runId: string, record: object): Promise<{ url?: string; message?: string }> {
  const address = `${server.origin}/server/rest/compilationsSharing/persistForSharing?RunId=${runId}`
  const answer = await fetch(address, { method: 'POST', body: JSON.stringify(record) })
  return (await answer.json()) as { url?: string; message?: string }
}
const read = (name: string): Promise<Response> =>
  fetch(`${server.origin}/server/audio/master-qor/${name}/${name}.json`)

test('everybody reads what was shared, and nobody else changes it', async () => {
  const [author, other] = [await signIn(), await signIn()]
  const { url = '' } = await share(author, { _id: id, title: 'Ovens', items: [section], authorId: 'x' })
  expect(url).toBe(`${server.origin}/server/shared/${id}/`)
  expect(await share(other, { _id: id, title: 'Mine', items: [] })).toEqual({ url })
  expect(await (await read(id)).json()).toMatchObject({ title: 'Ovens', items: [section] })

  await share(author, { _id: id, title: 'Ovens', items: [section, excerpt] })
  const page = await (await fetch(url)).text()
  expect(page).toContain('Warm &amp; dry')
  expect(page).toContain('Bread &lt;b&gt; ')
  expect(page).toContain('Dorrie Vane, The Night Baker')
  expect(page).not.toContain('onerror')
  expect(page).toContain(`href="/#/?uri=%2F${id}%2F"`)
})

test('what the library shows to everybody is shared as its owner has it', async () => {
  await addSampleReaders(server.services)
  const _id = 'compilation-bread-at-night'
  await share(await signIn(), { _id, title: 'Mine', items: [section] })
  expect(await (await read(_id)).json()).toMatchObject({
    title: 'Bread at night',
    authorId: 'sample-librarian',
    items: expect.arrayContaining([expect.objectContaining({ type: 'Selection' })]) as unknown,
  })
  const { runId } = await createSession(server.services, 'sample-librarian')
  await share(runId, { _id, title: 'Bread', items: [section] })
  expect(await (await read(_id)).json()).toMatchObject({ title: 'Bread', items: [section] })
})

test('nothing is shared without a session or a proper id, and nothing else is told', async () => {
  expect((await share('', { _id: id, items: [] })).message).toBeTruthy()
  expect((await share(await signIn(), { _id: '../users', items: [] })).message).toBeTruthy()
  expect((await read('compilation-private')).status).toBe(400)
})

test('the sound of a compilation is as long as its narration, for its owner alone', async () => {
  const [author, other] = [await signIn(), await signIn()]
  const ask = async (path: string, runId: string, body?: object): Promise<{ url?: string }> => {
    const address = `${server.origin}/server/rest/${path}?RunId=${runId}`
    const request = body && { method: 'POST', body: JSON.stringify(body) }
    return (await (await fetch(address, request)).json()) as { url?: string }
  }
  const alignment = [
    [
      [1000, 1500],
      [1500, 2600],
    ],
    [],
  ]
  await ask('compilations/persistCompilation', author, {
    compilation: { _id: id, title: 'Ovens' },
    selections: [{ ...excerpt, audio: '/files/a/b', alignment }],
  })
  expect((await ask(`compilationsSharing/generateAudio/${id}`, other)).url).toBeUndefined()
  const { url = '' } = await ask(`compilationsSharing/generateAudio/${id}`, author)
  const sound = await (await fetch(url)).arrayBuffer()
  const samplesInSecond = new DataView(sound).getUint32(24, true)
  expect((sound.byteLength - 44) / samplesInSecond).toBeCloseTo(1.7, 1)
})
