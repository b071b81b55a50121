/*
 * Tests the sample server through Vite itself: first which files its access rules let the browser
 * load, then whether a preview server survives a malformed request.
 */
import { get } from 'node:http'
import { resolve } from 'node:path'
import { isFileLoadingAllowed, preview, resolveConfig } from 'vite'
import { expect, onTestFinished, test } from 'vitest'
import { sampleServer } from './sampleServer'

const root = resolve(import.meta.dirname, '../..')
const applicationFiles = ['index.html', 'src/start/routes.ts', 'node_modules/vue/package.json']
const otherFiles = ['package.json', '.git/config', '.sample/state/1/state.json']

async function listServedFiles(allow: string[]): Promise<string[]> {
  const server = { fs: { allow } }
  const config = await resolveConfig({ root, configFile: resolve(root, 'vite.config.ts'), server }, 'serve')
  // The top-level configuration is spread last, so its values win over those of the client
  // environment.
  const clientConfig = { ...config.environments.client!, ...config }
  // The filter keeps this order, so the expected lists also start with the application files.
  return [...applicationFiles, ...otherFiles].filter((path) =>
    isFileLoadingAllowed(clientConfig, resolve(root, path)),
  )
}

test('the development server serves the files of the application, but not the stored data', async () => {
  expect(await listServedFiles([])).toEqual(applicationFiles)
  // Vitest allows the whole project folder. The list of secret files still applies.
  expect(await listServedFiles([root])).toEqual([...applicationFiles, 'package.json'])
})

test('the server keeps running after a request with an invalid URL', async () => {
  const server = await preview({ root, configFile: false, plugins: [sampleServer()], preview: { port: 0 } })
  onTestFinished(() => server.close())
  const { port } = new URL(server.resolvedUrls?.local[0] ?? '')
  // `fetch` would reject an invalid URL before sending it, while `get` passes `path` on as it is.
  const fetchStatus = (path: string) =>
    new Promise((resolve, reject) => {
      get({ port, path }, ({ statusCode }) => resolve(statusCode)).on('error', reject)
    })
  // Any status will do here, but it has to arrive before the next request shows that the process
  // still runs.
  await fetchStatus('http://[')
  expect(await fetchStatus('/server/healthcheck')).toBe(200)
}, 30_000)
