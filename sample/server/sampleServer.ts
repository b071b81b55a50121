import { resolve } from 'node:path'
import { runnerImport, type Connect, type Plugin, type PreviewServer, type ViteDevServer } from 'vite'
import { readRelease } from '../../src/start/readRelease.ts'
import type { BackEnd } from './createBackEnd'
import type { StartOptions } from './startBackEnd'

const root = resolve(import.meta.dirname, '../..')

/** No page gets them, whatever else a test run allows. The list takes the place of the default one. */
const secretFiles = ['**/.sample/**', '**/.git/**', '.env*', '.npmrc', '*.{crt,pem,key,p12,pfx,cer,der}']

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

/** The back-end for trying, developing and testing, under the address of the application itself. */
export function sampleServer({ tests = Boolean(process.env.VITEST) }: { tests?: boolean } = {}): Plugin {
  async function serve(server: ViteDevServer | PreviewServer, pageFolders: string[]): Promise<void> {
    let backEnd: Promise<BackEnd> | undefined
    const start = () => (backEnd ??= startBackEnd({ folder: resolve(root, '.sample'), pageFolders, tests }))
    const answer: Connect.NextHandleFunction = (request, response, next) => {
      start()
        .then(({ handle }) => handle(request, response, next))
        .catch(next)
    }
    // Ahead of everybody: the middlewares end the process on an address that is none.
    server.httpServer?.prependListener('request', (request) => {
      if (!request.url?.startsWith('/')) request.url = '/'
    })
    server.middlewares.use(answer)
    server.httpServer?.once('close', () => void backEnd?.then(({ close }) => close()))
    // A test run starts it with the first request: most test files need no server.
    if (!tests) await start()
  }
  return {
    name: 'sample-server',
    config: () => ({ server: { watch: { ignored: ['**/.sample/**'] }, fs: { deny: secretFiles } } }),
    configureServer: (server) => serve(server, [root, server.config.publicDir]),
    configurePreviewServer: (server) => serve(server, [resolve(root, server.config.build.outDir)]),
  }
}
