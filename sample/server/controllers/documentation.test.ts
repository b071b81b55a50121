import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { expect, test } from 'vitest'
import { controllers } from './controllers'

const fileName = 'docs/back-end.md'

/** Returns who may send each request, for example `{ 'GET rest/user/profile': 'session' }`. */
function readDocumentedRequests(): Record<string, string> {
  const text = readFileSync(resolve(import.meta.dirname, '../../..', fileName), 'utf8')
  // The first cell of a row can contain several requests, the second one says who may send them.
  const rows = [...text.matchAll(/^\| (`.*?) \| (\w+) \|/gm)]
  return Object.fromEntries(
    rows.flatMap(([, requests = '', access = '']) =>
      [...requests.matchAll(/`(\w+ rest\/.*?)\/?`/g)].map(([, request = '']) => [request, access]),
    ),
  )
}

test('the document about the back end lists all requests, and who may send them', () => {
  const requests = controllers.flatMap(({ path, actions }) =>
    Object.entries(actions).map(([key, { access }]) => {
      const [method, action = ''] = key.split(' ')
      return [`${method} ${path}/${action}`.replace(/\/$/, '').replace('*', 'ID'), access]
    }),
  )
  expect(readDocumentedRequests(), `Correct the tables in ${fileName}`).toEqual(Object.fromEntries(requests))
})
