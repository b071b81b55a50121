import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let server: StartedBackEnd
let reader: string
let editor: string

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  reader = (await createSession(server.services, experiencedUserId)).runId
  editor = (await createSession(server.services, 'sample-editor')).runId
}, 60_000)
afterAll(() => server.close())

async function call(method: string, action: string, RunId: string, body?: string | Uint8Array<ArrayBuffer>) {
  const address = `${server.origin}/server/rest/manageTests/${action}`
  const answer = await fetch(`${address}${address.includes('?') ? '&' : '?'}RunId=${RunId}`, { method, body })
  expect(answer.status).toBe(200)
  return (await answer.json()) as Record<string, string>
}

test.each([
  ['GIF89a......', 'image/gif'],
  ['ID3\x04......', 'audio/mpeg'],
  ['\xff\xfb\x90\x64......', 'audio/mpeg'],
  ['<svg xmlns="http://www.w3.org/2000/svg"/>', undefined],
])('a file that begins with %j is served as %s, whatever its sender calls it', async (text, type) => {
  const bytes = Uint8Array.from(text, (letter) => letter.charCodeAt(0))
  const { status, fileHash } = await call('POST', 'uploadAttachment?fileType=image/png', reader, bytes)
  expect(status).toBe(type ? 'OK' : 'ERROR')
  if (!type) return
  const { headers } = await fetch(`${server.origin}/server/rest/manageTests/getFile?fileId=${fileHash}`)
  expect(headers.get('content-type')).toBe(type)
  expect(headers.get('x-content-type-options')).toBe('nosniff')
})

test('editors alone store questions about words, and remove them', async () => {
  const question = { _id: 'w1', word: 'oak', level: 3, question: 'What is an oak?' }
  const stored = { ...question, answer: 'a tree', incorrectAnswers: ['a ship', 'a song', 'a town'] }
  const edited = { ...question, answers: ['a tree', 'a ship', 'a song', 'a town'], correctAnswerIndex: 0 }
  const persist = (runId: string, testQuestions: object[]) =>
    call(
      'POST',
      'persistTest',
      runId,
      JSON.stringify({ testType: 'British National Corpus words test', testQuestions }),
    )
  expect(await persist(reader, [edited])).toHaveProperty('message')
  expect(await persist(editor, [edited])).toEqual([stored])
  expect(await persist(editor, [{ ...stored, word: 'ash' }])).toEqual([{ ...stored, word: 'ash' }])
  expect(server.services.state.wordQuestions).toHaveLength(1)
  expect(await call('DELETE', 'bncTest?_id=w1', reader)).toHaveProperty('message')
  await call('DELETE', 'bncTest?_id=w1', editor)
  expect(server.services.state.wordQuestions).toEqual([])
})
