/*
 * Tests uploaded attachments and the editing of word questions over HTTP, with one back end and
 * two sessions, an ordinary user's and an editor's. The question test runs in a fixed order,
 * because each step relies on what the previous one left in `wordQuestions`.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let server: StartedBackEnd
let userRunId: string
let editorRunId: string

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  userRunId = (await createSession(server.services, experiencedUserId)).runId
  editorRunId = (await createSession(server.services, 'sample-editor')).runId
}, 60_000)
afterAll(() => server.close())

async function call(method: string, action: string, RunId: string, body?: string | Uint8Array<ArrayBuffer>) {
  const url = `${server.origin}/server/rest/manageTests/${action}`
  // Some actions already carry a query: `bncTest?_id=w1` continues with `&`, while `persistTest`
  // needs `?`.
  const response = await fetch(`${url}${url.includes('?') ? '&' : '?'}RunId=${RunId}`, { method, body })
  expect(response.status).toBe(200)
  return (await response.json()) as Record<string, string>
}

test.each([
  ['GIF89a......', 'image/gif'],
  ['ID3\x04......', 'audio/mpeg'],
  ['\xff\xfb\x90\x64......', 'audio/mpeg'],
  ['<svg xmlns="http://www.w3.org/2000/svg"/>', undefined],
])(
  'an uploaded file that starts with %j gets the type %s, whatever type the client has sent',
  async (text, type) => {
    // Turns each character into one byte, so '\xff' becomes 255. Encoding the text as UTF-8 would
    // produce two bytes and spoil the signature.
    const bytes = Uint8Array.from(text, (character) => character.charCodeAt(0))
    // The request claims `image/png` for every file, so a correct result can only come from the
    // bytes.
    const { status, fileHash } = await call('POST', 'uploadAttachment?fileType=image/png', userRunId, bytes)
    expect(status).toBe(type ? 'OK' : 'ERROR')
    // A refused file has no content to fetch.
    if (!type) return
    const { headers } = await fetch(`${server.origin}/server/rest/manageTests/getFile?fileId=${fileHash}`)
    expect(headers.get('content-type')).toBe(type)
    expect(headers.get('x-content-type-options')).toBe('nosniff')
  },
)

test('only editors can save and delete questions about words', async () => {
  const question = { _id: 'w1', word: 'oak', level: 3, question: 'What is an oak?' }
  // The form in which the server keeps a question: `answers[0]`, chosen by `correctAnswerIndex`,
  // becomes `answer`, and the other three become `incorrectAnswers`.
  const stored = { ...question, answer: 'a tree', incorrectAnswers: ['a ship', 'a song', 'a town'] }
  /** In the format of the page where editors write questions. */
  const edited = { ...question, answers: ['a tree', 'a ship', 'a song', 'a town'], correctAnswerIndex: 0 }
  const save = (runId: string, testQuestions: object[]) =>
    call(
      'POST',
      'persistTest',
      runId,
      JSON.stringify({ testType: 'British National Corpus words test', testQuestions }),
    )
  expect(await save(userRunId, [edited])).toHaveProperty('message')
  expect(await save(editorRunId, [edited])).toEqual([stored])
  // A question that is already in the stored form is accepted as well. It has the same `_id`, so
  // it replaces the first one and the count stays 1.
  expect(await save(editorRunId, [{ ...stored, word: 'ash' }])).toEqual([{ ...stored, word: 'ash' }])
  expect(server.services.state.wordQuestions).toHaveLength(1)
  // The refused deletion comes first, while the question still exists for the editor to delete.
  expect(await call('DELETE', 'bncTest?_id=w1', userRunId)).toHaveProperty('message')
  await call('DELETE', 'bncTest?_id=w1', editorRunId)
  expect(server.services.state.wordQuestions).toEqual([])
})
