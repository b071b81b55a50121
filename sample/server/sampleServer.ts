import { resolve } from 'node:path'
import { runnerImport, type Connect, type Plugin, type PreviewServer, type ViteDevServer } from 'vite'
import { readRelease } from '../../src/start/readRelease.ts'
import type { BackEnd } from './createBackEnd'
import type { StartOptions } from './startBackEnd'

const root = resolve(import.meta.dirname, '../..')

/**
 * Patterns for files that Vite never serves, even if a test run allows the whole project folder. They replace Vite's
 * own list.
 */
const secretFiles = ['**/.sample/**', '**/.git/**', '.env*', '.npmrc', '*.{crt,pem,key,p12,pfx,cer,der}']

/** Starts the back end. Vite has to load it, because its files are imported with the alias "@". */
async function startBackEnd(options: StartOptions): Promise<BackEnd> {
  const { module } = await runnerImport<typeof import('./startBackEnd')>(
    resolve(root, 'sample/server/startBackEnd.ts'),
    {
      root,
      configFile: false,
      logLevel: 'warn',
      resolve: { alias: { '@': resolve(root, 'src') } },
      define: { __RELEASE__: JSON.stringify(readRelease()) },
    },
  )
  return module.startBackEnd(options)
}

/** Returns a Vite plugin that runs the back end for development and tests at the same URL as the application. */
export function sampleServer(): Plugin {
  const tests = Boolean(process.env.VITEST)
  /** Adds the back end to a Vite server. `pageFolders` are the folders with the files of the application. */
  async function addBackEnd(server: ViteDevServer | PreviewServer, pageFolders: string[]): Promise<void> {
    let backEnd: Promise<BackEnd> | undefined
    const getBackEnd = () =>
      (backEnd ??= startBackEnd({ folder: resolve(root, '.sample'), pageFolders, tests }))
    const handleRequest: Connect.NextHandleFunction = (request, response, next) => {
      getBackEnd()
        .then((backEnd) => backEnd.handleRequest(request, response, next))
        .catch(next)
    }
    // This has to run before Vite's middlewares, because they crash the process if the URL is invalid, like "http://[".
    server.httpServer?.prependListener('request', (request) => {
      if (!request.url?.startsWith('/')) request.url = '/'
    })
    server.middlewares.use(handleRequest)
    server.httpServer?.once('close', () => void backEnd?.then(({ close }) => close()))
    // In tests, the back end starts with the first request, because most test files need none.
    if (!tests) await getBackEnd()
  }
  return {
    name: 'sample-server',
    config: () => ({ server: { watch: { ignored: ['**/.sample/**'] }, fs: { deny: secretFiles } } }),
    configureServer: (server) => addBackEnd(server, [root, server.config.publicDir]),
    configurePreviewServer: (server) => addBackEnd(server, [resolve(root, server.config.build.outDir)]),
  }
}
