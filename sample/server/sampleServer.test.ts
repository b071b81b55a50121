import { get } from 'node:http'
import { resolve } from 'node:path'
import { isFileLoadingAllowed, preview, resolveConfig } from 'vite'
import { expect, onTestFinished, test } from 'vitest'
import { sampleServer } from './sampleServer'

const root = resolve(import.meta.dirname, '../..')
const sources = ['index.html', 'src/start/routes.ts', 'node_modules/vue/package.json']
const others = ['package.json', '.git/config', '.sample/state/1/state.json']

async function listGiven(allow: string[]): Promise<string[]> {
  const server = { fs: { allow } }
  const config = await resolveConfig({ root, configFile: resolve(root, 'vite.config.ts'), server }, 'serve')
  const pages = { ...config.environments.client!, ...config }
  return [...sources, ...others].filter((path) => isFileLoadingAllowed(pages, resolve(root, path)))
}

test('the development server gives out the application and its sources, and the state to nobody', async () => {
  expect(await listGiven([])).toEqual(sources)
  // As a test run does.
  expect(await listGiven([root])).toEqual([...sources, 'package.json'])
})

test('the server goes on after an address that is none', async () => {
  const server = await preview({ root, configFile: false, plugins: [sampleServer()], preview: { port: 0 } })
  onTestFinished(() => server.close())
  const { port } = new URL(server.resolvedUrls?.local[0] ?? '')
  const ask = (path: string) =>
    new Promise((resolve, reject) => {
      get({ port, path }, ({ statusCode }) => resolve(statusCode)).on('error', reject)
    })
  await ask('http://[')
  expect(await ask('/server/healthcheck')).toBe(200)
}, 30_000)
