// Runs the sample server in a separate process that can be killed. Its data stays in the state folder.
import { resolve } from 'node:path'
import { runnerImport } from 'vite'

const root = resolve(import.meta.dirname, '../..')
const { module } = await runnerImport(resolve(import.meta.dirname, 'startSoakServer.ts'), {
  root,
  configFile: false,
  logLevel: 'warn',
  resolve: { alias: { '@': resolve(root, 'src') } },
  // The version is not needed here.
  define: { __RELEASE__: '{}' },
})
console.log(JSON.stringify(await module.startSoakServer(process.argv[2])))
