import { expect, test, vi } from 'vitest'
import { openTestPouch } from '@/data/agent/openDatabaseForTest'
import { shortenHistories } from '@/data/agent/shortenHistories'

test.each([
  // The second request contains the last known revision, to which the server adds the new ones.
  ['sends only new revisions', false, [3, 4]],
  ['sends the whole history again if the server has lost its data', true, [3, 6]],
])('replication %s, and the server gets the whole history', async (_title, isLost, sentCounts) => {
  const [device, server] = [openTestPouch(), openTestPouch()]
  const save = vi.spyOn(server, 'bulkDocs')
  if (isLost) save.mockResolvedValueOnce([])
  shortenHistories(server)
  let _rev: string | undefined
  const saveThreeTimes = async () => {
    for (let count = 0; count < 3; count++) _rev = (await device.put({ _id: 'a', _rev })).rev
    await device.replicate.to(server)
  }
  await saveThreeTimes()
  await saveThreeTimes()
  const sent = save.mock.calls.map(([request]) => request as unknown as { docs: PouchDB.Core.GetMeta[] })
  expect(sent.map(({ docs }) => docs[0]?._revisions?.ids.length)).toEqual(sentCounts)
  const options = { revs: true, conflicts: true }
  const stored = await server.get('a', options)
  expect(stored).toEqual(await device.get('a', options))
  expect(stored._revisions?.ids).toHaveLength(6)
})
