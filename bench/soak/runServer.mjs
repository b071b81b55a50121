// The sample server in a process of its own, which can be killed; the state folder survives it.
import { resolve } from 'node:path'
import { runnerImport } from 'vite'

const root = resolve(import.meta.dirname, '../..')
const { module } = await runnerImport(resolve(import.meta.dirname, 'serve.ts'), {
  root,
  configFile: false,
  logLevel: 'warn',
  resolve: { alias: { '@': resolve(root, 'src') } },
  // Nobody asks this server for its version.
  define: { __RELEASE__: '{}' },
})
console.log(JSON.stringify(await module.serve(process.argv[2])))
