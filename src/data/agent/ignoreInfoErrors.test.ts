import { expect, test, vi } from 'vitest'
import { ignoreInfoErrors } from '@/data/agent/ignoreInfoErrors'
import { openTestPouch } from '@/data/agent/openDatabaseForTest'

test('documents are received even if the requests for the number of changes fail', async () => {
  const [device, server] = [openTestPouch(), openTestPouch()]
  await server.put({ _id: 'a' })
  vi.spyOn(server, 'info').mockRejectedValue(new Error('unreachable'))
  await device.replicate.from(ignoreInfoErrors(server))
  expect(await device.get('a')).toMatchObject({ _id: 'a' })
})
