import { resolve } from 'node:path'
import { runnerImport, type Connect, type Plugin, type PreviewServer, type ViteDevServer } from 'vite'
import type { BackEnd, BackEndOptions } from './createBackEnd'

export interface SampleServerOptions extends BackEndOptions {
  /** In tests the state lies in memory and the back-end starts with the first request. */
  tests?: boolean
}

const root = resolve(import.meta.dirname, '../..')

async function loadBackEnd(options: BackEndOptions): Promise<BackEnd> {
  const { module } = await runnerImport<typeof import('./createBackEnd')>(
    resolve(root, 'sample/server/createBackEnd.ts'),
    { root, configFile: false, logLevel: 'warn', resolve: { alias: { '@': resolve(root, 'src') } } },
  )
  return module.createBackEnd(options)
}

/** The back-end for trying, developing and testing, under the address of the application itself. */
export function sampleServer({
  tests = Boolean(process.env.VITEST),
  ...options
}: SampleServerOptions = {}): Plugin {
  let backEnd: Promise<BackEnd> | undefined
  const start = () =>
    (backEnd ??= loadBackEnd({ ...(!tests && { stateFolder: resolve(root, '.sample/state') }), ...options }))

  const answer: Connect.NextHandleFunction = (request, response, next) => {
    start()
      .then(({ handle }) => handle(request, response, next))
      .catch(next)
  }
  async function serve(server: ViteDevServer | PreviewServer): Promise<void> {
    server.middlewares.use(answer)
    server.httpServer?.once('close', () => void backEnd?.then(({ close }) => close()))
    if (!tests) await start()
  }
  return { name: 'sample-server', configureServer: serve, configurePreviewServer: serve }
}
