import PouchDB from 'pouchdb-browser'
import { beforeEach, expect, test } from 'vitest'
import type { SyncCredentials } from '@/data/agent/agentConfigBuilder'
import { getTestServer } from '../testing/getTestServer'

const server = getTestServer()

beforeEach(() => server.startNewBackEnd())

async function grantOf(id: string): Promise<SyncCredentials> {
  const { user } = await server.call('signIn', { id })
  return user.sync
}

function remote({ prefix, user }: SyncCredentials, credentials?: SyncCredentials): PouchDB.Database {
  return new PouchDB(`${location.origin}/server/db/${prefix}user_${user}_rw`, {
    skip_setup: true,
    auth: credentials && { username: credentials.user, password: credentials.pass },
  })
}

test('a document reaches the other browser of its user, and nobody else', async () => {
  const [a, b] = [await grantOf('a'), await grantOf('b')]
  const [first, second] = [new PouchDB('first browser'), new PouchDB('second browser')]
  const replications = [first, second].map((local) => local.sync(remote(a, a), { live: true, retry: true }))
  const arrived = new Promise((resolve) => {
    void second
      .changes({ live: true, since: 'now', include_docs: true })
      .on('change', ({ doc }) => resolve(doc))
  })

  const picture = { content_type: 'image/png', data: btoa('picture') }
  await first.put({ _id: 'note', text: 'Fox', _attachments: { picture } } as object)

  expect(await arrived).toMatchObject({ _id: 'note', text: 'Fox' })
  expect(await second.getAttachment('note', 'picture')).toHaveProperty('size', 'picture'.length)
  await expect(remote(a, b).get('note')).rejects.toMatchObject({ status: 403 })
  await expect(remote(a).get('note')).rejects.toMatchObject({ status: 401 })
  replications.forEach((replication) => replication.cancel())
  await Promise.all([first.destroy(), second.destroy()])
})
