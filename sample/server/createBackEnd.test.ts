/*
 * Provokes a failure inside the server, to check that the client gets a general text instead of
 * the real message, which could contain paths of this machine. The state is kept in a temporary
 * folder, since only saving to disk can fail this way.
 */
import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startBackEndForTest } from './testing/startBackEndForTest'

test('the message of an unexpected error is not sent to the client', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'sample-state-'))
  const { origin, close } = await startBackEndForTest(folder)
  onTestFinished(async () => {
    await close()
    await rm(folder, { recursive: true })
  })
  // Saving the state fails, because a folder has the name of the temporary file.
  await mkdir(join(folder, 'state.json.new'))
  const response = await fetch(`${origin}/server/rest/session/skiplogin`, { method: 'POST', body: '{}' })
  expect(response.status).toBe(400)
  expect(await response.json()).toEqual({ message: 'Something went wrong.' })
})
