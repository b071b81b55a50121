import { expect, test, vi } from 'vitest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { openTestPouch } from '@/data/agent/openDatabaseForTest'
import { pushAllDocuments } from '@/data/agent/pushAllDocuments'

test('sending the documents before a sign-out succeeds only if the server responds in time', async () => {
  const [local, remote] = [openTestPouch(), openTestPouch()]
  await local.put({ _id: 'a' })
  vi.spyOn(PromiseUtils, 'wait').mockResolvedValueOnce(undefined)
  expect(await pushAllDocuments(local, () => remote)).toBe(false)
  expect(await pushAllDocuments(local, () => remote)).toBe(true)
})
