import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startBackEndForTest } from './testing/startBackEndForTest'

test('what goes wrong in the server tells nobody of its folders', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'sample-state-'))
  const { origin, close } = await startBackEndForTest(folder)
  onTestFinished(async () => {
    await close()
    await rm(folder, { recursive: true })
  })
  // Nothing can be written down any more.
  await mkdir(join(folder, 'state.json.new'))
  const answer = await fetch(`${origin}/server/rest/session/skiplogin`, { method: 'POST', body: '{}' })
  expect(answer.status).toBe(400)
  expect(await answer.json()).toEqual({ message: 'Something went wrong.' })
})
