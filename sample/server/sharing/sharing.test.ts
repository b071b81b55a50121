import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Services } from '../Services'
import { addSampleAccounts } from '../users/addSampleAccounts'
import { createLongCompilation } from '../users/sampleCompilations'
import { createSession } from '../sessions/createSession'
import { findAccount } from '../sessions/findAccount'
import { deleteAccount } from '../sessions/deleteAccount'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'
import { finishOldAccountDeletions } from './finishOldAccountDeletions'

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

/** Returns the run id of a new guest. */
const openGuestSession = async (): Promise<string> => (await createSession(server.services)).runId

async function post(
  action: string,
  runId: string,
  data: object,
): Promise<{ url?: string; message?: string }> {
  const url = `${server.origin}/server/rest/compilationsSharing/${action}?RunId=${runId}`
  const response = await fetch(url, { method: 'POST', body: JSON.stringify(data) })
  return (await response.json()) as { url?: string; message?: string }
}
const share = (runId: string, compilation: object) => post('persistForSharing', runId, compilation)
const fetchShared = (compilationId: string): Promise<Response> =>
  fetch(`${server.origin}/server/audio/master-qor/${compilationId}/${compilationId}.json`)

test('everyone can read a shared compilation, but only its author can change it', async () => {
  const [author, otherUser] = [await openGuestSession(), await openGuestSession()]
  const { url = '' } = await share(author, { _id: id, title: 'Ovens', items: [section], authorId: 'x' })
  expect(url).toBe(`${server.origin}/server/shared/${id}/`)
  expect(await share(otherUser, { _id: id, title: 'Mine', items: [] })).toEqual({ url })
  expect(await (await fetchShared(id)).json()).toMatchObject({ title: 'Ovens', items: [section] })

  await share(author, { _id: id, title: 'Ovens', items: [section, excerpt] })
  const page = await (await fetch(url)).text()
  expect(page).toContain('Warm &amp; dry')
  expect(page).toContain('Bread &lt;b&gt; ')
  expect(page).toContain('Dorrie Vane, The Night Baker')
  expect(page).not.toContain('onerror')
  expect(page).toContain(`href="/#/?uri=%2F${id}%2F"`)
})

test('only the author can withdraw a shared compilation, and no other user can then reuse its link', async () => {
  const compilationId = 'compilation-kilns'
  const compilation = { _id: compilationId, title: 'Kilns', items: [excerpt] }
  const [author, otherUser] = [await openGuestSession(), await openGuestSession()]
  const { url = '' } = await share(author, compilation)
  const isShared = async (): Promise<boolean> => {
    const [page, json] = [await fetch(url), await fetchShared(compilationId)]
    const texts = [await page.text(), await json.text()]
    expect(json.status).toBe(texts[1]?.includes('Kilns') ? 200 : 400)
    return texts.some((text) => /Kilns|Bread|authorId/.test(text))
  }
  await post('withdraw', otherUser, { compilationId })
  expect((await post('withdraw', author, {})).message).toBeTruthy()
  expect(await isShared()).toBe(true)
  await post('withdraw', author, { compilationId })
  expect(await isShared()).toBe(false)
  expect(await (await fetch(url)).text()).toContain('This compilation is no longer shared')

  const imported = { ...compilation, isShared: true, authorId: 'x' }
  expect((await share(otherUser, imported)).message).toBeTruthy()
  expect((await share(otherUser, { ...imported, _id: 'compilation-never-shared' })).message).toBeTruthy()
  // Another device of the author tries to update the shared compilation.
  expect((await share(author, { ...compilation, isRefresh: true })).message).toBeTruthy()
  expect(await isShared()).toBe(false)
  await share(author, compilation)
  expect(await isShared()).toBe(true)
})

test.each([
  ['deleteAccount', deleteAccount],
  [
    'finishOldAccountDeletions',
    async ({ id }: { id: string }, services: Services) => {
      services.state.accounts = services.state.accounts.filter((account) => account.id !== id)
      await finishOldAccountDeletions(services)
    },
  ],
])(
  "%s withdraws the account's shared compilations and adds the account's id to removedIds",
  async (_title, remove) => {
    const { services } = server
    const { runId, user } = await createSession(services)
    const ids = [`compilation-one-${user.id}`, `compilation-two-${user.id}`]
    for (const compilationId of ids) {
      await share(runId, { _id: compilationId, title: 'Cold', items: [section] })
    }
    const account = findAccount(services.state, user.id)
    if (account) await remove(account, services)
    for (const compilationId of ids) expect((await fetchShared(compilationId)).status).toBe(400)
    expect(services.state.removedIds).toContain(user.id)
  },
)

test('when a user shares a default compilation of another user, the version of its owner is published', async () => {
  await addSampleAccounts(server.services)
  const _id = 'compilation-bread-at-night'
  await share(await openGuestSession(), { _id, title: 'Mine', items: [section] })
  expect(await (await fetchShared(_id)).json()).toMatchObject({
    title: 'Bread at night',
    authorId: 'sample-librarian',
    items: expect.arrayContaining([expect.objectContaining({ type: 'Selection' })]) as unknown,
  })
  const { runId } = await createSession(server.services, 'sample-librarian')
  await share(runId, { _id, title: 'Bread', items: [section] })
  expect(await (await fetchShared(_id)).json()).toMatchObject({ title: 'Bread', items: [section] })
})

test('a shared compilation contains whole excerpts, but no unknown fields and no id of a guest', async () => {
  const { runId } = await createSession(server.services)
  const [compilation, ...items] = await createLongCompilation(server.services.publications, {
    title: 'Long',
    count: 2,
  })
  const sent = { ...compilation, items }
  await share(runId, { ...sent, isWithdrawn: true, secret: 'x' })
  expect(await (await fetchShared(sent._id)).json()).toEqual(sent)
})

test('sharing requires a session and a valid id', async () => {
  expect((await share('', { _id: id, items: [] })).message).toBeTruthy()
  expect((await share(await openGuestSession(), { _id: '../users', items: [] })).message).toBeTruthy()
})

test('a compilation that was never shared cannot be read with a link', async () => {
  expect((await fetchShared('compilation-private')).status).toBe(400)
})

test('only the owner of a compilation can generate its audio, which is as long as the narration', async () => {
  const [author, otherUser] = [await openGuestSession(), await openGuestSession()]
  const call = async (path: string, runId: string, body?: object): Promise<{ url?: string }> => {
    const request = body && { method: 'POST', body: JSON.stringify(body) }
    const response = await fetch(`${server.origin}/server/rest/${path}?RunId=${runId}`, request)
    return (await response.json()) as { url?: string }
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
  expect((await call(`compilationsSharing/generateAudio/${id}`, otherUser)).url).toBeUndefined()
  const { url = '' } = await call(`compilationsSharing/generateAudio/${id}`, author)
  const audio = await (await fetch(url)).arrayBuffer()
  // A WAV file has a header of 44 bytes, and here one byte per sample.
  const samplesPerSecond = new DataView(audio).getUint32(24, true)
  expect((audio.byteLength - 44) / samplesPerSecond).toBeCloseTo(1.7, 1)
})
