import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Services } from '../Services'
import { addSampleAccounts } from '../users/addSampleAccounts'
import { createLongCompilation } from '../users/sampleCompilations'
import { createSession } from '../sessions/createSession'
import { findAccount } from '../sessions/findAccount'
import { deleteAccount } from '../sessions/deleteAccount'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'
import { recordDeletedAuthors } from './recordDeletedAuthors'

const id = 'compilation-ovens'
const section = { type: 'Section', title: 'Warm & dry' }
const excerpt = {
  type: 'Selection',
  content: '<span class="itm-wrap">Bread &lt;b&gt; <img src=x onerror=alert(1)>',
  publication: { name: 'The Night Baker', author: 'Dorrie Vane' },
}
let server: StartedBackEnd

beforeAll(async () => {
  server = await startBackEndForTest()
}, 60_000)
afterAll(() => server.close())

const signIn = async (): Promise<string> => (await createSession(server.services)).runId

async function ask(action: string, runId: string, data: object): Promise<{ url?: string; message?: string }> {
  const address = `${server.origin}/server/rest/compilationsSharing/${action}?RunId=${runId}`
  const answer = await fetch(address, { method: 'POST', body: JSON.stringify(data) })
  return (await answer.json()) as { url?: string; message?: string }
}
const share = (runId: string, record: object) => ask('persistForSharing', runId, record)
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

test('only its author withdraws a copy, and then nobody else fills its link', async () => {
  const compilationId = 'compilation-kilns'
  const record = { _id: compilationId, title: 'Kilns', items: [excerpt] }
  const [author, other] = [await signIn(), await signIn()]
  const { url = '' } = await share(author, record)
  const isShown = async (): Promise<boolean> => {
    const [page, file] = [await fetch(url), await read(compilationId)]
    const texts = [await page.text(), await file.text()]
    expect(file.status).toBe(texts[1]?.includes('Kilns') ? 200 : 400)
    return texts.some((text) => /Kilns|Bread|authorId/.test(text))
  }
  await ask('withdraw', other, { compilationId })
  expect((await ask('withdraw', author, {})).message).toBeTruthy()
  expect(await isShown()).toBe(true)
  await ask('withdraw', author, { compilationId })
  expect(await isShown()).toBe(false)
  expect(await (await fetch(url)).text()).toContain('This compilation is no longer shared')

  const taken = { ...record, isShared: true, authorId: 'x' }
  expect((await share(other, taken)).message).toBeTruthy()
  expect((await share(other, { ...taken, _id: 'compilation-never-shared' })).message).toBeTruthy()
  // Another device of the author has changed it meanwhile.
  expect((await share(author, { ...record, isRefresh: true })).message).toBeTruthy()
  expect(await isShown()).toBe(false)
  await share(author, record)
  expect(await isShown()).toBe(true)
})

test.each([
  ['deleted', deleteAccount],
  [
    'deleted before ids were kept',
    async ({ id: gone }: { id: string }, services: Services) => {
      services.state.accounts = services.state.accounts.filter((account) => account.id !== gone)
      await recordDeletedAuthors(services)
    },
  ],
])('what an account has shared that is %s is gone, and nobody becomes its author', async (_, remove) => {
  const { services } = server
  const { runId, user } = await createSession(services)
  const ids = [`compilation-one-${user.id}`, `compilation-two-${user.id}`]
  for (const name of ids) await share(runId, { _id: name, title: 'Cold', items: [section] })
  const account = findAccount(services.state, user.id)
  if (account) await remove(account, services)
  for (const name of ids) expect((await read(name)).status).toBe(400)
  expect(services.state.removedIds).toContain(user.id)
})

test('what the library shows to everybody is shared as its owner has it', async () => {
  await addSampleAccounts(server.services)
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

test('others read whole excerpts, and neither what a request adds nor the id of a guest', async () => {
  const { runId } = await createSession(server.services)
  const [compilation, ...items] = await createLongCompilation(server.services.publications, {
    title: 'Long',
    count: 2,
  })
  const sent = { ...compilation, items }
  await share(runId, { ...sent, isWithdrawn: true, secret: 'x' })
  expect(await (await read(sent._id)).json()).toEqual(sent)
})

test('nothing is shared without a session or a proper id, and nothing else is told', async () => {
  expect((await share('', { _id: id, items: [] })).message).toBeTruthy()
  expect((await share(await signIn(), { _id: '../users', items: [] })).message).toBeTruthy()
  expect((await read('compilation-private')).status).toBe(400)
})

test('the sound of a compilation is as long as its narration, for its owner alone', async () => {
  const [author, other] = [await signIn(), await signIn()]
  const call = async (path: string, runId: string, body?: object): Promise<{ url?: string }> => {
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
  await call('compilations/persistCompilation', author, {
    compilation: { _id: id, title: 'Ovens' },
    selections: [{ ...excerpt, audio: '/files/a/b', alignment }],
  })
  expect((await call(`compilationsSharing/generateAudio/${id}`, other)).url).toBeUndefined()
  const { url = '' } = await call(`compilationsSharing/generateAudio/${id}`, author)
  const sound = await (await fetch(url)).arrayBuffer()
  const samplesInSecond = new DataView(sound).getUint32(24, true)
  expect((sound.byteLength - 44) / samplesInSecond).toBeCloseTo(1.7, 1)
})
