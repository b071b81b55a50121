import { resolve } from 'node:path'
import { isFileLoadingAllowed, resolveConfig } from 'vite'
import { expect, test } from 'vitest'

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
