import PouchDB from 'pouchdb-browser'
import { beforeEach, expect, test } from 'vitest'
import type { SyncCredentials } from '@/data/agent/agentConfigBuilder'
import { getTestServer } from '../testing/getTestServer'

const server = getTestServer()

beforeEach(() => server.startNewBackEnd())

async function signIn(id: string): Promise<SyncCredentials> {
  const { user } = await server.call('signIn', { id })
  return user.sync
}

function openRemote({ prefix, user }: SyncCredentials, credentials?: SyncCredentials): PouchDB.Database {
  return new PouchDB(`${location.origin}/server/db/${prefix}user_${user}_rw`, {
    skip_setup: true,
    auth: credentials && { username: credentials.user, password: credentials.pass },
  })
}

test("a document is replicated to the user's other browser, and other users cannot read it", async () => {
  const [ann, ben] = [await signIn('ann'), await signIn('ben')]
  const [first, second] = [new PouchDB('first browser'), new PouchDB('second browser')]
  const replications = [first, second].map((local) =>
    local.sync(openRemote(ann, ann), { live: true, retry: true }),
  )
  const whenReplicated = new Promise((resolve) => {
    void second
      .changes({ live: true, since: 'now', include_docs: true })
      .on('change', ({ doc }) => resolve(doc))
  })

  const image = { content_type: 'image/png', data: btoa('image') }
  await first.put({ _id: 'note', text: 'Fox', _attachments: { image } } as object)

  expect(await whenReplicated).toMatchObject({ _id: 'note', text: 'Fox' })
  expect(await second.getAttachment('note', 'image')).toHaveProperty('size', 'image'.length)
  await expect(openRemote(ann, ben).get('note')).rejects.toMatchObject({ status: 403 })
  await expect(openRemote(ann).get('note')).rejects.toMatchObject({ status: 401 })
  replications.forEach((replication) => replication.cancel())
  await Promise.all([first.destroy(), second.destroy()])
})
