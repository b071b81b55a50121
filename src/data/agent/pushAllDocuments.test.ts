import { expect, test, vi } from 'vitest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { Pouch } from '@/data/agent/loadPouch'
import { openTestPouch } from '@/data/agent/openDatabaseForTest'
import { pushAllDocuments } from '@/data/agent/pushAllDocuments'

const refusal = { id: 'a', error: true, name: 'forbidden' }

test.each<[string, boolean, (remote: Pouch) => unknown]>([
  ['succeeds if the server saves them', true, () => undefined],
  [
    'fails if the server does not respond in time',
    false,
    () => vi.spyOn(PromiseUtils, 'wait').mockResolvedValueOnce(undefined),
  ],
  [
    'fails if the server refuses a document',
    false,
    (remote) => vi.spyOn(remote, 'bulkDocs').mockResolvedValueOnce([refusal] as never),
  ],
])('sending the documents before a sign-out %s', async (_title, isSent, prepare) => {
  const [local, remote] = [openTestPouch(), openTestPouch()]
  await local.put({ _id: 'a' })
  prepare(remote)
  expect(await pushAllDocuments(local, () => remote)).toBe(isSent)
})
